import { foldUnit, isMark, isSeparator } from './fold-letters.js';

/**
 * Which of some texts hold which words. It is made of plain numbers and one long text, since a million small objects
 * would fill the memory, and a worker could not hand them over. It never changes.
 */
export type WordPart = {
  /** Every word once, folded and in order, each behind a line break. */
  words: string;
  /** Where each word begins in `words`, and where the last one ends. */
  wordStarts: Uint32Array<ArrayBuffer>;
  /** Where the texts of each word begin in `texts`, and where those of the last one end. */
  textStarts: Uint32Array<ArrayBuffer>;
  /** The numbers of the texts that hold each word. */
  texts: Uint32Array<ArrayBuffer>;
  /** How many words each text has. */
  lengths: Uint32Array<ArrayBuffer>;
};

const SEED = 0x811c9dc5 | 0;
const PRIME = 0x01000193;
const OTHER_PRIME = 0x2c1b3c6d;

/** Reads one text after the other, so that none has to stay in memory until the last one comes. */
export function createWordReader() {
  const words: string[] = [];
  const lengths: number[] = [];
  /** For each word the last text that held it, and how many did. */
  let lastTexts = new Int32Array(1024).fill(-1);
  let textCounts = new Int32Array(1024);
  /** Words are known by two sums of their letters, which spares the making of millions of short texts. */
  let sums = new Int32Array(2048);
  let slots = new Int32Array(4096);
  /** Pairs of a word and a text. */
  let pairs = new Int32Array(8192);
  let end = 0;

  function addText(text: string) {
    const number = lengths.length;
    let length = 0;
    let start = 0;
    let sum = SEED;
    let other = 0;
    for (let place = 0; place <= text.length; place++) {
      const unit = place < text.length ? foldUnit(text.charCodeAt(place)) : foldUnit(0x20);
      if (isMark(unit)) continue;
      if (!isSeparator(unit)) {
        sum = Math.imul(sum ^ unit, PRIME);
        other = Math.imul(other + unit, OTHER_PRIME) ^ (other >>> 15);
        continue;
      }
      if (sum !== SEED) {
        addPair(findWord(sum, other) ?? addWord(foldRun(text, start, place), sum, other), number);
        length += 1;
        sum = SEED;
        other = 0;
      }
      start = place + 1;
    }
    lengths.push(length);
  }

  function addPair(word: number, text: number) {
    if (lastTexts[word] === text) return;
    lastTexts[word] = text;
    textCounts[word]! += 1;
    if (end === pairs.length) pairs = grow(pairs);
    pairs[end] = word;
    pairs[end + 1] = text;
    end += 2;
  }

  function findWord(sum: number, other: number): number | undefined {
    const mask = slots.length - 1;
    for (let slot = sum & mask; slots[slot] !== 0; slot = (slot + 1) & mask) {
      const word = slots[slot]! - 1;
      if (sums[2 * word] === sum && sums[2 * word + 1] === other) return word;
    }
    return undefined;
  }

  function addWord(folded: string, sum: number, other: number): number {
    const word = words.push(folded) - 1;
    if (word === textCounts.length) {
      textCounts = grow(textCounts);
      lastTexts = grow(lastTexts).fill(-1, word);
      sums = grow(sums);
      slots = new Int32Array(2 * slots.length);
      for (let known = 0; known < word; known++) putIntoSlot(known);
    }
    sums[2 * word] = sum;
    sums[2 * word + 1] = other;
    putIntoSlot(word);
    return word;
  }

  function putIntoSlot(word: number) {
    const mask = slots.length - 1;
    let slot = sums[2 * word]! & mask;
    while (slots[slot] !== 0) slot = (slot + 1) & mask;
    slots[slot] = word + 1;
  }

  function finish(): WordPart {
    const order = words.map((_, word) => word).sort((a, b) => (words[a]! < words[b]! ? -1 : 1));
    const wordStarts = new Uint32Array(words.length + 1);
    const textStarts = new Uint32Array(words.length + 1);
    const places = new Uint32Array(words.length);
    for (const [place, word] of order.entries()) {
      places[word] = textStarts[place]!;
      textStarts[place + 1] = textStarts[place]! + textCounts[word]!;
      wordStarts[place + 1] = wordStarts[place]! + words[word]!.length + 1;
    }
    const texts = new Uint32Array(end / 2);
    for (let pair = 0; pair < end; pair += 2) {
      const word = pairs[pair]!;
      texts[places[word]!] = pairs[pair + 1]!;
      places[word]! += 1;
    }
    return {
      words: order.map((word) => `\n${words[word]}`).join(''),
      wordStarts,
      textStarts,
      texts,
      lengths: Uint32Array.from(lengths),
    };
  }

  return { addText, finish };
}

function foldRun(text: string, start: number, end: number): string {
  let folded = '';
  for (let place = start; place < end; place++) {
    const unit = foldUnit(text.charCodeAt(place));
    if (!isMark(unit)) folded += String.fromCharCode(unit);
  }
  return folded;
}

function grow(numbers: Int32Array): Int32Array<ArrayBuffer> {
  const grown = new Int32Array(2 * numbers.length);
  grown.set(numbers);
  return grown;
}
