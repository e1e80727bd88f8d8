import { hideFormulas, showFormulas } from './formulas.js';

/** A letter of a language that writes its words without blanks between them: there, stars stand right beside other words. */
export const UNSPACED =
  /[\p{sc=Han}\p{sc=Hira}\p{sc=Kana}ー\p{sc=Hang}\p{sc=Thai}\p{sc=Lao}\p{sc=Khmr}\p{sc=Mymr}]/u.source;

/** Behind the last word of a sentence, a star points to a note. */
export const ITALIC = /\*(?!\s|(?<=\w\*)[.,;:!?)])(?<italic>[^*\n]+)(?<!\s)\*/;

/** Where signs may begin to stress words: "f**k" has none, "这是**重点**" has, and "长*宽*高" is a sum. */
export const EMPHASIS_START = `(?<![*_\`\\\\])(?:(?<![\\p{L}\\p{N}])|(?<=${UNSPACED})(?=\\*\\*)|(?=\\*\\*+${UNSPACED}))`;
const EMPHASIS_END = `(?![*_])(?:(?![\\p{L}\\p{N}])|(?<=\\*\\*)(?=${UNSPACED})|(?<=(?:${UNSPACED}|[^\\s!-~\\p{L}\\p{N}])\\*\\*+))`;

/**
 * Signs around whole words: those of a code as in "__4711__" belong to it. A quotation mark may come first, though none that
 * programs use. Where a text was cut, the second sign may be missing.
 */
const EMPHASIS = new RegExp(
  `${EMPHASIS_START}(\\*{1,3}|__?)(?=[^\\s!-~]?\\p{L}|(?<=${UNSPACED}\\*\\*)\\d)((?:(?!\\1)[^\\n\`])+?)(?:(?<!\\s)\\1${EMPHASIS_END}|(?=…$))`,
  'gu',
);

/** What somebody has typed, without the signs that only stress words. All others may mean what they are. */
export function withoutEmphasis(text: string): string {
  // Lists ask for thousands of titles, of which hardly any has one.
  if (!/[*_]/.test(text)) return text;
  // One may stand within the other.
  return showFormulas(hideFormulas(text).replace(EMPHASIS, '$2').replace(EMPHASIS, '$2'));
}
