import { WITHOUT_EDGES } from '#shared/texts/replace-word.js';

const SPECIAL = /[\\^$.*+?()[\]{}|]/g;
const APOSTROPHE = /['’‘ʼ´`]/g;
const HYPHEN = /[-‐‑–]/g;
/** Between the words of a name, a line may end, and "Jean-Luc" is also "Jean Luc". */
const GAP = '[-‐‑–\\s]+';
/** Its names have another ending in each case. */
const CYRILLIC_NAME = /^\p{Lu}\p{Script=Cyrillic}{3,}$/u;
const LAST_VOWEL = /[аеиоуыьэюяйё]$/u;
const LATIN_NAME = /^\p{Lu}.*\p{Script=Latin}$/u;

/**
 * Puts `replacement` for a name wherever it stands: in capitals or not, with another apostrophe, and with the endings of
 * other cases, as in "Annas Haus". Never within another word: "Tim" stays in "time".
 */
export function takeOutName(text: string, name: string, replacement: string): string {
  const words = name.normalize('NFC').split(/\s+/);
  const pattern = words.map(writeWord).join(GAP);
  const edges = WITHOUT_EDGES.test(name) ? ['', ''] : ['(?<![\\p{L}\\p{N}])', '(?![\\p{L}\\p{N}])'];
  // "Al" and "So" are words, too.
  const flags = /^\p{Lu}\p{Ll}$/u.test(name) ? 'gu' : 'giu';
  return text.normalize('NFC').replace(new RegExp(edges.join(pattern), flags), () => replacement);
}

function writeWord(word: string): string {
  if (CYRILLIC_NAME.test(word)) return `${word.replace(LAST_VOWEL, '')}\\p{L}{0,3}`;
  const literal = word.replace(SPECIAL, '\\$&').replace(APOSTROPHE, "['’‘ʼ´`]").replace(HYPHEN, GAP);
  return LATIN_NAME.test(word) && !/s$/i.test(word) ? `${literal}s?` : literal;
}
