import { WITHOUT_EDGES, WORD_EDGES } from '#shared/texts/replace-word.js';

const SPECIAL = /[\\^$.*+?()[\]{}|]/;
const APOSTROPHE = /['’‘ʼ´`]/;
const HYPHEN = /[-‐‑–]/;
/** Between the words of a name, a line may end, and "Jean-Luc" is also "Jean Luc", or "jean.luc" in an address. */
const GAP = '[-‐‑–._\\s]+';
/** Addresses also write names as one word, which a short one could be by itself. */
const JOINED_LENGTH = 7;
const ACCENTS = /[\u0300-\u036f]/g;
/** Latin letters only: taken apart as well, the text of other scripts would no longer match names in them. */
const ACCENTED = /[\u00c0-\u024f\u1e00-\u1eff]/g;
/** Its names have another ending in each case. */
const CYRILLIC_NAME = /^\p{Lu}\p{Script=Cyrillic}{3,}$/u;
const LAST_VOWEL = /[аеиоуыьэюяйё]$/u;
const LATIN = /\p{Script=Latin}/u;
const LATIN_NAME = /^\p{Lu}.*\p{Script=Latin}$/u;

/**
 * Puts `replacement` for a name wherever it stands: in capitals or not, with another apostrophe, and with the endings of
 * other cases, as in "Annas Haus". Never within another word: "Tim" stays in "time".
 */
export function takeOutName(text: string, name: string, replacement: string): string {
  const words = name.normalize('NFC').split(/\s+/);
  const isLong = words.join('').length >= JOINED_LENGTH;
  const pattern = words.map(writeWord).join(isLong ? `(?:${GAP})?` : GAP);
  const edges = WITHOUT_EDGES.test(name) ? ['', ''] : WORD_EDGES;
  // "Al" and "So" are words, too.
  const flags = /^\p{Lu}\p{Ll}$/u.test(name) ? 'gu' : 'giu';
  const found = new RegExp(edges.join(pattern), flags);
  return text
    .normalize('NFC')
    .replace(ACCENTED, (letter) => letter.normalize('NFD'))
    .replace(found, () => replacement)
    .normalize('NFC');
}

function writeWord(word: string): string {
  if (CYRILLIC_NAME.test(word)) return `${word.replace(LAST_VOWEL, '')}\\p{L}{0,3}`;
  const plain = LATIN.test(word) ? word.normalize('NFD').replace(ACCENTS, '') : word;
  const literal = plain.replace(/./gu, writeCharacter);
  return LATIN_NAME.test(word) && !/s$/i.test(word) ? `${literal}s?` : literal;
}

function writeCharacter(character: string): string {
  if (APOSTROPHE.test(character)) return "['’‘ʼ´`]";
  if (HYPHEN.test(character)) return GAP;
  // "José" is also "Jose", and the other way round.
  return LATIN.test(character) ? `${character}[\\u0300-\\u036f]*` : character.replace(SPECIAL, '\\$&');
}
