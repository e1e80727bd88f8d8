import type { DocxRun } from './write-docx.js';

/** An address in brackets, which may hold brackets itself, and perhaps a title behind it. */
export const TARGET = String.raw`\(\s*<?([^()\s<>]+(?:\([^()\s]*\)[^()\s<>]*)*)>?(?:\s+"[^"]*")?\s*\)`;

/** An escaped sign, a link, bold, italic, code, a tag or struck out. */
const MARKS = [
  String.raw`\\([!-/:-@[-\x60{-~])`,
  String.raw`\[([^[\]]*)\]${TARGET}`,
  String.raw`\*\*([\s\S]*?)\*\*(?!\*)`,
  String.raw`(?<!\*)\*(?!\*)([^*]+)\*(?!\*)`,
  '`([^`]*)`',
  // What the editor writes where signs would be misread.
  String.raw`<(?<tag>strong|em|del)>([\s\S]*?)<\/\k<tag>>`,
  String.raw`~~(?=\S)([\s\S]*?)~~`,
  String.raw`(<br\s*\/?>)`,
];
const TAGS: Record<string, Omit<DocxRun, 'text'>> = {
  strong: { bold: true },
  em: { italics: true },
  del: { strike: true },
};
/** Bold with two of them, italic with one. Those in the middle of a word belong to a name. */
const UNDERSCORED = String.raw`(?<![\p{L}\p{N}_])(?<line>__?)(?![\s_])([\s\S]+?)(?<!\s)\k<line>(?![\p{L}\p{N}_])`;

const MARK = new RegExp(MARKS.join('|'), 'gu');
const MARK_OR_UNDERSCORED = new RegExp([...MARKS, UNDERSCORED].join('|'), 'gu');

/** Word would also open programs and files. */
const SAFE_LINK = /^(?:https?:|mailto:)/i;

type InlineOptions = {
  /** Of all runs. */
  format?: Omit<DocxRun, 'text'>;
  /** Within other marks they always count: the editor writes bold italics as `**_so_**`. */
  readsUnderscores?: boolean;
};

/** The text of one paragraph of Markdown, part by part. What has no partner stays as it is. */
export function parseInlineRuns(
  text: string,
  { format = {}, readsUnderscores = false }: InlineOptions = {},
): DocxRun[] {
  const runs: DocxRun[] = [];
  let plain = '';
  let position = 0;
  const add = (...more: DocxRun[]) => {
    if (plain) runs.push({ ...format, text: plain });
    runs.push(...more);
    plain = '';
  };
  const parseWithin = (inner: string, mark: Omit<DocxRun, 'text'>) =>
    parseInlineRuns(inner, { format: { ...format, ...mark }, readsUnderscores: true });

  for (const match of text.matchAll(readsUnderscores ? MARK_OR_UNDERSCORED : MARK)) {
    const [whole, escaped, label, address, bold, italics, code, tag, tagged, struck, br, line, underscored] =
      match;
    plain += text.slice(position, match.index);
    position = match.index + whole.length;
    if (escaped !== undefined) plain += escaped;
    else if (label !== undefined && SAFE_LINK.test(address!)) {
      add({ ...format, text: dropEscapes(label), link: address });
    } else if (label !== undefined) plain += dropEscapes(label);
    else if (bold !== undefined) add(...parseWithin(bold, { bold: true }));
    else if (italics !== undefined) add(...parseWithin(italics, { italics: true }));
    else if (code !== undefined) add({ ...format, text: code, font: 'Consolas' });
    else if (tag !== undefined) add(...parseWithin(tagged!, TAGS[tag]!));
    else if (br !== undefined) add({ text: '', break: 1 });
    else if (struck !== undefined) add(...parseWithin(struck, TAGS.del!));
    else add(...parseWithin(underscored!, line === '__' ? { bold: true } : { italics: true }));
  }
  plain += text.slice(position);
  add();
  return runs;
}

function dropEscapes(text: string): string {
  return text.replace(/\\([!-/:-@[-`{-~])/g, '$1');
}
