const SEPARATOR = 1;
const MARK = 2;

/** A word with its accents. Emojis count as letters, and so do the rare ones that take two characters. */
export const WORD = /[\p{L}\p{M}\p{N}\p{Cs}\u{10000}-\u{10ffff}]+/gu;

/** Most texts have no accents, and a search may read thousands. */
const PLAIN = /^[\x00-\x7f]*$/;
const LETTER = /[\p{L}\p{M}\p{N}]/u;
/** The accents of European letters. Other scripts have marks that are letters of their own. */
const ACCENTS = /[\u0300-\u036f]/g;

/** What each character counts as, found out when it first comes; 0 is unknown yet. */
const knownUnits = new Uint16Array(0x10000);

/** A letter or digit in lower case without its accent; what stands between words, and accents by themselves, are less. */
export function foldUnit(unit: number): number {
  return knownUnits[unit] || findUnit(unit);
}

export const isSeparator = (folded: number) => folded === SEPARATOR;
export const isMark = (folded: number) => folded === MARK;

/** Texts that differ only in case, accents and the forms of quotes and dashes become the same, however accents are stored. */
export function foldText(text: string): string {
  if (PLAIN.test(text)) return text.toLowerCase();
  const plain = text.toLowerCase().normalize('NFD').replace(ACCENTS, '').normalize('NFC');
  // The last letter of a Greek word has a form of its own.
  return plain
    .replaceAll('ς', 'σ')
    .replace(/[‘’‚‛]/g, "'")
    .replace(/[“”„‟]/g, '"')
    .replace(/[‐-―]/g, '-');
}

/** What somebody types to find something: it holds all of these, in any order, and each may go on. */
export function readSearchedWords(text: string): string[] {
  return foldText(text).split(/\s+/).filter(Boolean);
}

function findUnit(unit: number): number {
  const character = String.fromCharCode(unit);
  let folded = SEPARATOR;
  // Half of what takes two characters.
  if (unit >= 0xd800 && unit <= 0xdfff) folded = unit;
  else if (unit >= 0x300 && unit <= 0x36f) folded = MARK;
  else if (LETTER.test(character)) folded = foldText(character).charCodeAt(0);
  knownUnits[unit] = folded;
  return folded;
}
