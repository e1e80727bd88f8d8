export type TextDirection = 'ltr' | 'rtl';

/** The letters of Hebrew, Arabic and the scripts beside them, with the forms that they take within words: as a pattern. */
export const RIGHT_TO_LEFT = String.raw`[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc\u{10800}-\u{10fff}\u{1e800}-\u{1efff}]`;
const RIGHT_TO_LEFT_LETTER = new RegExp(RIGHT_TO_LEFT, 'u');
const ADDRESS = /(?:https?:\/\/|www\.)\S+/g;

export function hasRightToLeft(text: string): boolean {
  return RIGHT_TO_LEFT_LETTER.test(text);
}

/**
 * How a paragraph is read, as most of its words are: an Arabic one may well begin with the name of a company. With as many
 * words of each kind, the first one decides. Undefined for figures and signs, which go with what is around them.
 */
export function findDirection(text: string): TextDirection | undefined {
  if (!hasRightToLeft(text)) return /\p{L}/u.test(text) ? 'ltr' : undefined;
  const words = text.replace(ADDRESS, '').match(/\p{L}[\p{L}\p{M}]*/gu) ?? [];
  const others = words.filter(hasRightToLeft).length * 2 - words.length;
  const isRightToLeft = others > 0 || (others === 0 && hasRightToLeft(words[0] ?? ''));
  return isRightToLeft ? 'rtl' : 'ltr';
}
