import { joinLetters } from '#shared/texts/fold-text.js';
import { foldUnit, isMark, isSeparator } from './fold-letters.js';
import { sortWords } from './sort-words.js';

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
  /** How often each of these texts holds the word. */
  counts: Uint8Array<ArrayBuffer>;
  /** How many words each text has. */
  lengths: Uint32Array<ArrayBuffer>;
  /** How many words all texts have together. */
  wordCount: number;
  /** How many texts have any words. */
  filledTexts: number;
};

const SEED = 0x811c9dc5 | 0;
const PRIME = 0x01000193;
const OTHER_PRIME = 0x2c1b3c6d;
/** What `slots` holds for each word: its number counted from 1, its two sums, and where its last text stands in `uses`. */
const SLOT_LENGTH = 4;
const LAST_USE = 3;
/** What `uses` holds each time: a word, a text that holds it, and how often. */
const USE_LENGTH = 3;
/** Words are counted no further: coming more often says no more of a text. */
const MAX_COUNT = 255;

/** Reads one text after the other, so that none has to stay in memory until the last one comes. */
export function createWordReader() {
  const words: string[] = [];
  const lengths: number[] = [];
  let wordCount = 0;
  let filledTexts = 0;
  /**
   * Words are known by two sums of their letters, which spares the making of millions of short texts. All that each word
   * of a text is asked for lies side by side, since every look at another place of the memory takes longer than the rest.
   */
  let slots = new Int32Array(SLOT_LENGTH * 2048);
  let uses = new Int32Array(4096 * USE_LENGTH);
  let end = 0;

  function addText(stored: string) {
    const text = joinLetters(stored);
    const number = lengths.length;
    let length = 0;
    let start = 0;
    let sum = SEED;
    let other = 0;
    for (let place = 0; place <= text.length; place++) {
      const unit = place < text.length ? foldUnit(text.charCodeAt(place)) : foldUnit(0x20);
      if (isMark(unit)) continue;
      if (!isSeparator(unit)) {
        const letter = unit & 0xffff;
        sum = Math.imul(sum ^ letter, PRIME);
        other = Math.imul(other + letter, OTHER_PRIME) ^ (other >>> 15);
        if (unit === letter) continue;
        // One letter may stand for two.
        sum = Math.imul(sum ^ (unit >>> 16), PRIME);
        other = Math.imul(other + (unit >>> 16), OTHER_PRIME) ^ (other >>> 15);
        continue;
      }
      if (sum !== SEED) {
        let slot = findSlot(slots, sum, other);
        if (slots[slot] === 0) slot = addWord(foldRun(text, start, place), sum, other);
        const last = slots[slot + LAST_USE]!;
        if (last >= 0 && uses[last + 1] === number) uses[last + 2]! += 1;
        else slots[slot + LAST_USE] = addUse(slots[slot]! - 1, number);
        length += 1;
        sum = SEED;
        other = 0;
      }
      start = place + 1;
    }
    lengths.push(length);
    wordCount += length;
    if (length > 0) filledTexts += 1;
  }

  /** Notes that a text holds a word; answers where that stands in `uses`. */
  function addUse(word: number, text: number): number {
    if (end === uses.length) {
      const grown = new Int32Array(2 * end);
      grown.set(uses);
      uses = grown;
    }
    uses[end] = word;
    uses[end + 1] = text;
    uses[end + 2] = 1;
    end += USE_LENGTH;
    return end - USE_LENGTH;
  }

  function addWord(folded: string, sum: number, other: number): number {
    if (4 * SLOT_LENGTH * words.length >= 3 * slots.length) slots = growSlots(slots);
    const slot = findSlot(slots, sum, other);
    slots[slot] = words.push(folded);
    slots[slot + 1] = sum;
    slots[slot + 2] = other;
    slots[slot + LAST_USE] = -1;
    return slot;
  }

  function finish(): WordPart {
    const order = sortWords(words);
    const textCounts = new Uint32Array(words.length);
    for (let use = 0; use < end; use += USE_LENGTH) textCounts[uses[use]!]! += 1;
    // Each word stands behind a line break, also the first one.
    const sorted = [''];
    const wordStarts = new Uint32Array(words.length + 1);
    const textStarts = new Uint32Array(words.length + 1);
    const places = new Uint32Array(words.length);
    for (let place = 0; place < order.length; place++) {
      const word = order[place]!;
      sorted.push(words[word]!);
      places[word] = textStarts[place]!;
      textStarts[place + 1] = textStarts[place]! + textCounts[word]!;
      wordStarts[place + 1] = wordStarts[place]! + words[word]!.length + 1;
    }
    const texts = new Uint32Array(end / USE_LENGTH);
    const counts = new Uint8Array(texts.length);
    for (let use = 0; use < end; use += USE_LENGTH) {
      const place = places[uses[use]!]!;
      texts[place] = uses[use + 1]!;
      counts[place] = Math.min(uses[use + 2]!, MAX_COUNT);
      places[uses[use]!]! += 1;
    }
    return {
      words: sorted.join('\n'),
      wordStarts,
      textStarts,
      texts,
      counts,
      lengths: Uint32Array.from(lengths),
      wordCount,
      filledTexts,
    };
  }

  return { addText, finish };
}

/** Where a word is, or where there is place for it. */
function findSlot(slots: Int32Array, sum: number, other: number): number {
  const mask = slots.length - 1;
  let slot = (sum * SLOT_LENGTH) & mask;
  while (slots[slot] !== 0 && (slots[slot + 1] !== sum || slots[slot + 2] !== other)) {
    slot = (slot + SLOT_LENGTH) & mask;
  }
  return slot;
}

function growSlots(slots: Int32Array): Int32Array<ArrayBuffer> {
  const grown = new Int32Array(2 * slots.length);
  for (let slot = 0; slot < slots.length; slot += SLOT_LENGTH) {
    if (slots[slot] === 0) continue;
    const target = findSlot(grown, slots[slot + 1]!, slots[slot + 2]!);
    for (let part = 0; part < SLOT_LENGTH; part++) grown[target + part] = slots[slot + part]!;
  }
  return grown;
}

function foldRun(text: string, start: number, end: number): string {
  let folded = '';
  for (let place = start; place < end; place++) {
    const unit = foldUnit(text.charCodeAt(place));
    if (isMark(unit)) continue;
    for (let letters = unit; letters > 0; letters >>>= 16) folded += String.fromCharCode(letters & 0xffff);
  }
  return folded;
}
