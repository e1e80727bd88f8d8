import { foldText } from '#shared/texts/fold-text.js';

const SEPARATOR = 1;
const MARK = 2;

/** The same as in `WORD`. */
const LETTER = /[\p{L}\p{M}\p{Nd}\p{Nl}₀-₉]/u;

/** What each character counts as, found out when it first comes; 0 is unknown yet. */
const knownUnits = new Int32Array(0x10000);

/**
 * What `foldText` makes of a letter or digit; what stands between words, and what says nothing by itself, are less. Where it
 * makes two letters of one, the second stands in the upper half.
 */
export function foldUnit(unit: number): number {
  return knownUnits[unit] || findUnit(unit);
}

export const isSeparator = (folded: number) => folded === SEPARATOR;
export const isMark = (folded: number) => folded === MARK;

function findUnit(unit: number): number {
  const character = String.fromCharCode(unit);
  const letters = foldText(character);
  let folded = SEPARATOR;
  // Half of what takes two characters.
  if (unit >= 0xd800 && unit <= 0xdfff) folded = unit;
  else if (letters === '') folded = MARK;
  else if (LETTER.test(character)) folded = letters.charCodeAt(0) | ((letters.charCodeAt(1) || 0) << 16);
  knownUnits[unit] = folded;
  return folded;
}
