import { largestKey, orderByKeys } from '#base/order-by-keys.js';

/** How many signs are told apart: nothing, ten digits, the letters from a to z, and all others as one. */
const SIGNS = 38;
const DIGIT_ZERO = 0x30;
const LETTER_A = 0x61;
const LETTER_Z = 0x7a;

/** The numbers of folded words in the order of their letters. */
export function sortWords(words: readonly string[]): Uint32Array {
  const length = Math.floor(Math.log(largestKey(words.length)) / Math.log(SIGNS));
  const keys = new Float64Array(words.length);
  for (let word = 0; word < words.length; word++) keys[word] = readBeginning(words[word]!, length);
  return orderByKeys(keys, (a, b) => (words[a]! < words[b]! ? -1 : 1));
}

function readBeginning(word: string, length: number): number {
  let beginning = 0;
  let isPlain = true;
  for (let place = 0; place < length; place++) {
    const sign: number = isPlain && place < word.length ? signOf(word.charCodeAt(place)) : 0;
    // All other letters count as one, so nothing behind them may decide the order: they may differ themselves.
    isPlain &&= sign < SIGNS - 1;
    beginning = beginning * SIGNS + sign;
  }
  return beginning;
}

function signOf(unit: number): number {
  if (unit > LETTER_Z) return SIGNS - 1;
  return unit < LETTER_A ? unit - DIGIT_ZERO + 1 : unit - LETTER_A + 11;
}
