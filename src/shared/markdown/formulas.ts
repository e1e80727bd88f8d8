/** From `start` to before `end`. */
type Formula = { start: number; end: number };

/**
 * What can begin or end a formula, and what none reaches across: code, empty lines, and the breaks within a cell. First come
 * formulas that are hidden already, up to their last dollar, and addresses, whose signs mean nothing else.
 */
const SIGNS = new RegExp(
  [
    /\$[^$\ufdd3]*\ufdd3|https?:\/\/[^\s<>]+|\]\((?:<[^<>\n]*>|[^\s()]*(?:\([^\s()]*\)[^\s()]*)?\))/,
    // As it stands outside of formulas, too: "35\,\%", "\bar{x}_{1}".
    /(?<lone>\\[,;%]|(?<=\})_(?=[\p{L}\p{N}{\\])|(?<=[\p{L}\p{N}})\]|])_(?=\{))/u,
    // "__init__" is a name from a program.
    /(?<name>(?<![\p{L}\p{N}_\\])__[a-z]+(?:_[a-z]+)*__(?![\p{L}\p{N}_]))/u,
    /(?<stars>(?<![*\\])(?<star>\*+)(?!\*)(?:\d(?:[\d.,]*\d)?\k<star>(?!\*))*)/,
    /(?<sign>\\[\\()[\]$_]|\$+)/,
    /(?<border>`|<br ?\/?>|\n[^\S\n]*(?:>[^\S\n]*)*(?=\n))/,
  ]
    .map(({ source }) => source)
    .join('|'),
  'gu',
);

const BEGINNINGS: Record<string, string> = { '\\)': '\\(', '\\]': '\\[', $: '$', $$: '$$' };

/** Somebody has written it as Markdown, sign by sign: "$V\_{max}$". */
const ESCAPED = /\\_\{|\}\\_|\\\*/;
/** Stars belong to a sum where numbers touch both of their sides, as in "5*3=15", and so do those behind the next number. */
const SUM = /\d\*+\d/;
const COMMAND = /\\[a-z,;:{}%|\\ ]/i;
/** Two words in a row, or a number and a word: "$5 for *each* or 6$" is money. */
const PROSE = /(?:^\s*\d[\d.,]*|(?<!\p{L})\p{L}{2,}[.,;:*_~)]*)[^\S\n]+[*_~(]*\p{L}{2,}/u;
/** Many programs write "\[1\]" and "\[ \]" for mere brackets. */
const DISPLAYED = /^\s+\S|\\[a-z]|[\^=]|_\{/i;
/** Where dollars stand for how dear something is, in a table. */
const CELLS = /^\s*\|\s|\s\|\s*$/;

/**
 * The formulas in a text, as models and authors write them in LaTeX: `$…$`, `$$…$$`, `\(…\)` and `\[…\]`. With them come the
 * signs of sums and names outside of them, which form no text either.
 */
export function findFormulas(text: string): Formula[] {
  const found: Formula[] = [];
  const begun = new Map<string, number>();
  for (const { 0: sign, index, groups } of text.matchAll(SIGNS)) {
    const end = index + sign.length;
    if (groups!.border) begun.clear();
    else if (groups!.lone || groups!.name || (groups!.stars && isSum(text, index, end)))
      found.push({ start: index, end });
    if (!groups!.sign) continue;
    const beginning = BEGINNINGS[sign];
    const start = beginning === undefined ? undefined : begun.get(beginning);
    if (start !== undefined && isFormula(text, sign, start, index)) {
      // What stands within it belongs to it.
      while (found.length > 0 && found.at(-1)!.start > start) found.pop();
      for (const [other, place] of begun) if (place >= start) begun.delete(other);
      found.push({ start, end });
    } else if (canBegin(text, sign, index)) begun.set(sign, index);
    else if (beginning) begun.delete(beginning);
  }
  return found;
}

function isSum(text: string, start: number, end: number): boolean {
  return SUM.test(text.slice(Math.max(0, start - 1), end + 1));
}

function canBegin(text: string, sign: string, index: number): boolean {
  if (sign !== '$') return sign === '$$' || sign === '\\(' || sign === '\\[';
  const next = text.slice(index + 1, index + 3);
  // "CO$_2$" has a formula in it, and "US$ 3" or "3$" has none.
  if (/^[_^\\{]/.test(next)) return true;
  return !/^[.,;:!?)]?(?:\s|$)/.test(next) && !/[\p{L}\p{N}]/u.test(text[index - 1] ?? '');
}

function isFormula(text: string, sign: string, start: number, index: number): boolean {
  const content = text.slice(start + sign.length, index);
  if (!content.trim() || ESCAPED.test(content) || (!COMMAND.test(content) && PROSE.test(content)))
    return false;
  const end = index + sign.length;
  if (sign === '$') return !/[\s(]$/.test(content) && !/\d/.test(text[end] ?? '');
  if (sign === '\\]') return DISPLAYED.test(content);
  if (sign !== '$$') return true;
  if (CELLS.test(content)) return false;
  if (!content.includes('\n') || COMMAND.test(content)) return true;
  // "- Luigi ($$)" and "- Mario ($$)" are two lines.
  return isLineEnd(text, start + sign.length)
    ? isLineStart(text, index)
    : isLineStart(text, start) && isLineEnd(text, end);
}

function isLineStart(text: string, index: number): boolean {
  return /(?:^|\n)[^\S\n]*(?:>[^\S\n]*)*$/.test(text.slice(Math.max(0, index - 20), index));
}

function isLineEnd(text: string, index: number): boolean {
  return /^[^\S\n]*(?:\n|$)/.test(text.slice(index, index + 20));
}

/** Unicode keeps as many characters free for such use as there are signs that could be read as Markdown. */
const HIDDEN = /[\ufdd0-\ufdef]/g;
const FIRST_HIDDEN = 0xfdd0;
const MARKUP = '!"#$%&\'()*+,-./:;<=>?@[\\]^_`{|}~';

/**
 * The text with other characters for the signs within its formulas, one for one. No reader of Markdown takes them for its own,
 * and `showFormulas` brings them back.
 */
export function hideFormulas(text: string): string {
  let hidden = '';
  let position = 0;
  for (const { start, end } of findFormulas(text)) {
    // Readers look at what stands beside their own signs, so the formula still begins with one.
    const inner = /[_*]/.test(text[start]!) ? start : start + 1;
    hidden += text.slice(position, inner) + hideLines(text, inner, end);
    position = end;
  }
  return hidden + text.slice(position);
}

function hideLines(text: string, start: number, end: number): string {
  const formula = text.slice(start, end);
  if (!formula.includes('\n')) return hideSigns(formula);
  const line = text.slice(text.lastIndexOf('\n', start - 1) + 1, start);
  // The signs of a quotation stand before each of its lines.
  const quoted = /^[^\S\n]*>/.test(line) ? /(\n[^\S\n]*(?:>[^\S\n]*)*)/ : /(\n)/;
  return formula
    .split(quoted)
    .map((part, index) => (index % 2 ? part : hideSigns(part)))
    .join('');
}

/** A part of a formula as `hideFormulas` writes it. */
export function hideSigns(part: string): string {
  return part.replace(/[!-/:-@[-`{-~]/g, (sign) => String.fromCharCode(FIRST_HIDDEN + MARKUP.indexOf(sign)));
}

export function showFormulas(text: string, write = (sign: string) => sign): string {
  return text.replace(HIDDEN, (hidden) => write(MARKUP[hidden.charCodeAt(0) - FIRST_HIDDEN]!));
}
