import { hideFormulas, showFormulas } from './formulas.js';

/** Behind the last word of a sentence, a star points to a note. */
export const ITALIC = /\*(?!\s|(?<=\w\*)[.,;:!?)])(?<italic>[^*\n]+)(?<!\s)\*/;

/**
 * Signs around whole words: those of a code as in "__4711__" belong to it. Where a text was cut, the second sign may be
 * missing.
 */
const EMPHASIS =
  /(?<![\p{L}\p{N}*_`\\])(\*\*|__|\*|_)(?=\p{L})((?:(?!\1)[^\n`])+?)(?:(?<!\s)\1(?![\p{L}\p{N}*_])|(?=…$))/gu;

/** What somebody has typed, without the signs that only stress words. All others may mean what they are. */
export function withoutEmphasis(text: string): string {
  // Lists ask for thousands of titles, of which hardly any has one.
  if (!/[*_]/.test(text)) return text;
  // One may stand within the other.
  return showFormulas(hideFormulas(text).replace(EMPHASIS, '$2').replace(EMPHASIS, '$2'));
}
