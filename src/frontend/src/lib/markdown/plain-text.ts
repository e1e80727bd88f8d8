import { ITALIC, withoutEmphasis } from '#shared/markdown/emphasis.js';
import { hideFormulas, hideSigns, showFormulas } from '#shared/markdown/formulas.js';
import { replaceLinks } from '#shared/markdown/links.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { keepLetterForms } from '#shared/texts/letter-forms.js';
import { toLine } from '#shared/texts/to-line.js';

const CODE = /(^```[^\n]*\n[\s\S]*?^```)/m;
const LONE_ITALIC = new RegExp(`(?<!\\*)${ITALIC.source}`, 'g');
const LETTER_SIGNS = /`([^`\n]+)`|\\([!-/:-@[-`{-~])/g;

/** Markdown without the signs that only form it. Code stays as it is, and so does `~~`, which says what no longer holds. */
export function toPlainText(markdown: string): string {
  return showFormulas(changeOutsideCode(hideLetterSigns(markdown), unwrap));
}

/** With the signs hidden that form nothing: those in formulas and code, and those written as in "my\_box". */
function hideLetterSigns(markdown: string): string {
  // Each pattern for a line would begin anew at every one of many carriage returns, and go on to the last.
  const lines = markdown.replace(/\r\n?|[\u2028\u2029]/g, '\n');
  return changeOutsideCode(hideFormulas(lines), (text) =>
    text.replace(LETTER_SIGNS, (_, code?: string, sign = '') =>
      code ? `\`${hideSigns(code)}\`` : hideSigns(sign),
    ),
  );
}

export function changeOutsideCode(markdown: string, change: (text: string) => string): string {
  return markdown
    .split(CODE)
    .map((part, index) => (index % 2 ? part : change(part)))
    .join('');
}

/** How much of a text is looked at for each letter that is shown: signs and addresses take room. */
const SIGNS_PER_LETTER = 8;

const STRUCK_OUT = /(?<!~)~~(?![\s~])(?:[^~\n]|~(?!~))+(?<!\s)~~(?!~)/.source;
/** Of a list, the whole entry. In code, the same signs mean something else. */
const NOT_VALID = new RegExp(
  `^[^\\S\\n]*(?:[-*+]|\\d+[.)])[^\\S\\n]+(?:\\[[ x]\\][^\\S\\n]+)?${STRUCK_OUT}[^\\S\\n]*$|(\`[^\`\\n]+\`)|${STRUCK_OUT}`,
  'gim',
);

/** A text in one line, for lists and cards, where its form would only be in the way. What is struck out is left out. */
export function toPreview(markdown: string, maxLength = Number.POSITIVE_INFINITY): string {
  const beginning = hideLetterSigns(keepLetterForms(markdown.slice(0, maxLength * SIGNS_PER_LETTER)));
  const valid = changeOutsideCode(beginning, (text) => text.replace(NOT_VALID, '$1'));
  // Without any words left, nobody would know what it is about.
  return toPlainLine(valid, maxLength) || toPlainLine(beginning, maxLength);
}

/** The same of what somebody has typed, where most signs mean what they are: "# 12" is a number, and "__4711__" a code. */
export function toTypedPreview(text: string, maxLength = Number.POSITIVE_INFINITY): string {
  const beginning = text.slice(0, maxLength * SIGNS_PER_LETTER);
  return shortenText(toLine(withoutEmphasis(beginning)), maxLength);
}

/** With its formulas still hidden, whose signs say something. */
function toPlainLine(markdown: string, maxLength: number): string {
  const text = changeOutsideCode(markdown, unwrap)
    // Where code begins and ends, lines across the text, and what stands between the head of a table and its rows.
    .replace(/^(?=.{3})[^\S\n]*(?:```[^`\n]*|[-*_|:][-*_|: \t]*)$/gm, '')
    .replace(/^[^\S\n]*(?:>[^\S\n]?)+/gm, '')
    .replace(/^[^\S\n]*\|(.*)\|[^\S\n]*$/gm, (_, cells: string) => cells.replaceAll('|', '·'))
    .replace(/<(u|ins|mark|sub|sup|small|kbd|strong|em)>([^<>\n]*)<\/\1>/gi, '$2');
  // A list that is called in code, as in `steps[0]()`, has no address.
  const words = replaceLinks(text, ({ text, address, source }) => (address ? text : source));
  return shortenText(showFormulas(toLine(words)), maxLength);
}

function unwrap(text: string): string {
  return (
    text
      .replace(/^[^\S\n]*#+[^\S\n]+/gm, '')
      // A line of nothing but stars parts two scenes.
      .replace(/^([^\S\n]*)[-*](?![-* ]*$)[^\S\n]+/gm, '$1• ')
      .replace(/\*\*(?!\s)([^*\n]+)(?<!\s)\*\*/g, '$1')
      .replace(LONE_ITALIC, '$1')
      // Within a word they belong to it, as in a name from a program.
      .replace(/(?<![\p{L}\p{N}_`])(__?)(?![\s_])([^_\n]+)(?<!\s)\1(?![\p{L}\p{N}_`])/gu, '$2')
      .replace(/`([^`\n]+)`/g, '$1')
  );
}
