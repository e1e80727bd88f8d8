/** A link or a picture within Markdown, and how it is written there. */
export type MarkdownLink = { source: string; isPicture: boolean; text: string; address: string };

/** An address may hold brackets itself, as those of encyclopedias do. One with a blank in it stands between `<` and `>`. */
const ADDRESS = /<(?<wrapped>[^<>\n]*)>|(?<plain>(?:[^\s()<>]|\([^\s()<>]*\))*)/.source;
const TITLE = /[^\S\n]{1,3}(?:"[^"\n]*"|'[^'\n]*')/.source;
const LINK = new RegExp(
  `(?<!\\\\)(?<mark>!?)\\[(?<text>[^[\\]\\n]*)\\]\\([^\\S\\n]{0,3}(?:${ADDRESS})(?:${TITLE})?[^\\S\\n]{0,3}\\)`,
  'g',
);

export function findLinks(markdown: string): MarkdownLink[] {
  return Array.from(markdown.matchAll(LINK), readLink);
}

/** The text with what `write` gives in the place of each link and picture. */
export function replaceLinks(markdown: string, write: (link: MarkdownLink) => string): string {
  let text = '';
  let end = 0;
  for (const match of markdown.matchAll(LINK)) {
    text += markdown.slice(end, match.index) + write(readLink(match));
    end = match.index + match[0].length;
  }
  return text + markdown.slice(end);
}

function readLink({ 0: source, groups }: RegExpExecArray): MarkdownLink {
  const { mark, text = '', wrapped, plain } = groups!;
  return { source, isPicture: mark === '!', text, address: wrapped ?? plain ?? '' };
}
