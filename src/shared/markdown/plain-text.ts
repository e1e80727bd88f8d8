import { shortenText } from '../texts/cut-text.js';
import { keepLetterForms, shiftDigits } from '../texts/letter-forms.js';
import { toLine } from '../texts/to-line.js';
import { ITALIC, withoutEmphasis } from './emphasis.js';
import { hideFormulas, hideSigns, showFormulas } from './formulas.js';
import { replaceLinks } from './links.js';

const CODE = /(^```[^\n]*\n[\s\S]*?^```)/m;
/** What forms nothing: code, addresses, and signs written as in "my\_box". */
const LETTERS = /`([^`\n]+)`|https?:\/\/[^\s<>()[\]"'`*]+(?<![.,;:!?_~])|\\[!-/:-@[-`{-~]/g;

const BOLD = /\*\*(?!\s)(?:[^*\n]|\*(?!\*))+(?<!\s)\*\*/g;
const LONE_ITALIC = new RegExp(`(?<!\\*)${ITALIC.source}`, 'g');
/** Within a word they belong to it, as in a name from a program. */
const UNDERSCORES = /(?<![\p{L}\p{N}_`])(__?)(?![\s_])[^_\n]+(?<!\s)\1(?![\p{L}\p{N}_`])/gu;
/** Stands for a sign that only stressed words. Unicode keeps it free for use within a program. */
const GONE = '\ufffe';

/**
 * The same text, one for one, with other characters for the signs that stress words, and for those that say something. So it
 * can still be taken apart before `showLetters` makes plain words of it.
 */
export function hideEmphasis(markdown: string): string {
  return changeOutsideCode(hideFormulas(markdown), (text) =>
    text
      .replace(LETTERS, (letters, code?: string) => {
        if (code) return `\`${hideSigns(code)}\``;
        return letters.startsWith('\\') ? GONE + hideSigns(letters.slice(1)) : hideSigns(letters);
      })
      .replace(BOLD, (words) => hideEnds(words, 2))
      .replace(LONE_ITALIC, (words) => hideEnds(words, 1))
      .replace(UNDERSCORES, (words, sign: string) => hideEnds(words, sign.length)),
  );
}

/** Tags that only say how words look. */
const FORMED = /<(u|ins|mark|sub|sup|small|kbd|strong|em)>([^<>\n]*)<\/\1>/gi;

/** The same for tags in a text whose signs are hidden already. Raised digits stay apart from the number before them. */
export function hideTags(hidden: string): string {
  return hidden
    .replace(FORMED, (_, tag: string, words: string) => {
      const name = tag.toLowerCase();
      const shift = name === 'sup' ? 'raised' : name === 'sub' && 'lowered';
      return `${GONE.repeat(tag.length + 2)}${shift ? shiftDigits(words, shift) : words}${GONE.repeat(tag.length + 3)}`;
    })
    .replace(/<br\s*\/?>/gi, ({ length }) => ` ${GONE.repeat(length - 1)}`);
}

function hideEnds(words: string, length: number): string {
  const signs = GONE.repeat(length);
  return signs + words.slice(length, -length) + signs;
}

export function showLetters(hidden: string): string {
  return showFormulas(hidden.replaceAll(GONE, ''));
}

/** Markdown without the signs that only form it. Code stays as it is, and so does `~~`, which says what no longer holds. */
export function toPlainText(markdown: string): string {
  return showLetters(changeOutsideCode(hideEmphasis(toLines(markdown)), unwrap));
}

/** Each pattern for a line would begin anew at every one of many carriage returns, and go on to the last. */
function toLines(text: string): string {
  return text.replace(/\r\n?|[\u2028\u2029]/g, '\n');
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
/** Of a list, the whole entry. */
const NOT_VALID = new RegExp(
  `^[^\\S\\n]*(?:[-*+]|\\d+[.)])[^\\S\\n]+(?:\\[[ x]\\][^\\S\\n]+)?${STRUCK_OUT}[^\\S\\n]*$|${STRUCK_OUT}`,
  'gim',
);

/** A text in one line, for lists and cards, where its form would only be in the way. What is struck out is left out. */
export function toPreview(markdown: string, maxLength = Number.POSITIVE_INFINITY): string {
  const beginning = hideEmphasis(toLines(keepLetterForms(markdown.slice(0, maxLength * SIGNS_PER_LETTER))));
  const valid = changeOutsideCode(beginning, (text) => text.replace(NOT_VALID, ''));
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
    .replace(FORMED, '$2');
  // A list that is called in code, as in `steps[0]()`, has no address.
  const words = replaceLinks(text, ({ text, address, source }) => (address ? text : source));
  return shortenText(toLine(showLetters(words)), maxLength);
}

function unwrap(text: string): string {
  return (
    text
      .replace(/^[^\S\n]*#+[^\S\n]+/gm, '')
      // A line of nothing but stars parts two scenes.
      .replace(/^([^\S\n]*)[-*](?![-* ]*$)[^\S\n]+/gm, '$1• ')
      .replace(/`([^`\n]+)`/g, '$1')
  );
}
