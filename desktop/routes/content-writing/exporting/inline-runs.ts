import type { DocxRun } from '../../../utils/docx-export/write-docx.js';

/** An address in brackets, which may hold brackets itself, and perhaps a title behind it. */
export const TARGET = String.raw`\(\s*<?([^()\s<>]+(?:\([^()\s]*\)[^()\s<>]*)*)>?(?:\s+"[^"]*")?\s*\)`;

/** An escaped sign, a link, bold, italic or code. */
const MARK = new RegExp(
  [
    String.raw`\\([!-/:-@[-\`{-~])`,
    String.raw`\[([^[\]]*)\]${TARGET}`,
    String.raw`\*\*([\s\S]*?)\*\*(?!\*)`,
    String.raw`(?<!\*)\*(?!\*)([^*]+)\*(?!\*)`,
    '`([^`]*)`',
  ].join('|'),
  'g',
);

/** Word would also open programs and files. */
const SAFE_LINK = /^(?:https?:|mailto:)/i;

/** The text of one paragraph of Markdown, part by part. What has no partner stays as it is. */
export function parseInlineRuns(text: string, format: Omit<DocxRun, 'text'> = {}): DocxRun[] {
  const runs: DocxRun[] = [];
  let plain = '';
  let position = 0;
  const add = (...more: DocxRun[]) => {
    if (plain) runs.push({ ...format, text: plain });
    runs.push(...more);
    plain = '';
  };
  for (const match of text.matchAll(MARK)) {
    const [whole, escaped, label, address, bold, italics, code] = match;
    plain += text.slice(position, match.index);
    position = match.index + whole.length;
    if (escaped !== undefined) plain += escaped;
    else if (label !== undefined && SAFE_LINK.test(address!)) {
      add({ ...format, text: dropEscapes(label), link: address });
    } else if (label !== undefined) plain += dropEscapes(label);
    else if (bold !== undefined) add(...parseInlineRuns(bold, { ...format, bold: true }));
    else if (italics !== undefined) add(...parseInlineRuns(italics, { ...format, italics: true }));
    else add({ ...format, text: code!, font: 'Consolas' });
  }
  plain += text.slice(position);
  add();
  return runs;
}

function dropEscapes(text: string): string {
  return text.replace(/\\([!-/:-@[-`{-~])/g, '$1');
}
