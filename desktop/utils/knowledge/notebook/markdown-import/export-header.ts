import { lettersOf } from '#shared/texts/same-name.js';

/** What exporters write above a page's text. */
type ExportHeader = { title?: string; createdAt?: string };

const HEADER = /^---\n((?:\w[\w-]*:.*\n|[ \t-].*\n)+)---(?:\n+|$)/;
const EXPORTER_LINE = /^(title|created|updated): *(?! )(.*)\n/gm;

/** Takes the exporter's lines off the text. What else stands among them is the user's, and stays. */
export function splitHeader(markdown: string): { header: ExportHeader; text: string } {
  const [whole, lines] = HEADER.exec(markdown) ?? [];
  if (!whole || !lines) return { header: {}, text: markdown };
  const values = new Map(Array.from(lines.matchAll(EXPORTER_LINE), ([, name, value]) => [name, value]));
  const others = lines.replace(EXPORTER_LINE, '');
  const created = new Date(values.get('created') ?? '');
  return {
    header: {
      title: readQuoted(values.get('title')),
      ...(Number.isFinite(created.getTime()) && { createdAt: created.toISOString() }),
    },
    text: (others && `\`\`\`\n${others}\`\`\`\n\n`) + markdown.slice(whole.length),
  };
}

/** What exporters put between marks has those within it doubled, or behind a backslash. */
function readQuoted(value = ''): string {
  const [, mark, words = ''] = /^(["'])(.*)\1$/.exec(value) ?? [];
  if (!mark) return value;
  return mark === "'" ? words.replaceAll("''", "'") : words.replace(/\\(["\\/])/g, '$1');
}

/** File names lack some characters of a title, and the end of a long one. Equal titles have numbers behind them. */
export function completeTitle(nameOfFile: string, { title = '' }: ExportHeader): string {
  const letters = lettersOf(nameOfFile);
  return letters && lettersOf(title).startsWith(letters) ? title : nameOfFile;
}

/** The text under a title that the name of its file does not tell, such as that of a diary whose files are dates. */
export function keepTitle(text: string, { title = '' }: ExportHeader, pageTitle: string): string {
  const isTold = lettersOf(pageTitle).includes(lettersOf(title)) || beginsWithTitle(text, title);
  return isTold ? text : `# ${title}\n\n${text}`;
}

function beginsWithTitle(text: string, title: string): boolean {
  const [, heading = ''] = /^#{1,6} +(.+)/.exec(text.trimStart()) ?? [];
  return lettersOf(heading) === lettersOf(title);
}
