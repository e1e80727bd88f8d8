import type { WordPart } from './word-part.js';

/** Looking up whether a text holds a word takes as long as marking so many of its texts. */
const LOOKUP_COST = 8;
/** No word holds it, and all come before it. */
const LAST_CHARACTER = '\uffff';

/** The numbers of the words that begin like this, and go on so if it matters how. */
export function findWordsFrom(
  part: WordPart,
  beginning: string,
  isEnding?: (text: string, start: number, end: number) => boolean,
): number[] {
  const { words, wordStarts } = part;
  const found: number[] = [];
  const end = findPlace(part, beginning + LAST_CHARACTER);
  for (let word = findPlace(part, beginning); word < end; word++) {
    const place = wordStarts[word]! + 1 + beginning.length;
    if (isEnding?.(words, place, wordStarts[word + 1]!) ?? true) found.push(word);
  }
  return found;
}

/** The number of this very word, if there is one. */
export function findWord(part: WordPart, wanted: string): number[] {
  const word = findPlace(part, wanted);
  return word < countWords(part) && readWord(part, word) === wanted ? [word] : [];
}

/** The numbers of the words that hold these letters anywhere. */
export function findWordsWith(part: WordPart, letters: string): number[] {
  const found: number[] = [];
  let place = part.words.indexOf(letters);
  while (place >= 0) {
    const word = findWordAt(part, place);
    found.push(word);
    // One word may hold the letters more than once.
    place = part.words.indexOf(letters, part.wordStarts[word + 1]);
  }
  return found;
}

export function readWord({ words, wordStarts }: WordPart, word: number): string {
  return words.slice(wordStarts[word]! + 1, wordStarts[word + 1]);
}

/** The numbers of the texts that hold any of the words, in order. */
export function listTextsWith(part: WordPart, words: readonly number[]): number[] {
  const marks = new Uint8Array(part.lengths.length);
  markTextsWith(part, words, marks, 1);
  const found: number[] = [];
  for (let text = 0; text < marks.length; text++) if (marks[text]) found.push(text);
  return found;
}

/** Sets a bit for each text that holds one of the words. Those that had no bit before are added to `found`. */
export function markTextsWith(
  { textStarts, texts }: WordPart,
  words: readonly number[],
  marks: Uint8Array,
  bit: number,
  found?: number[],
) {
  for (const word of words) {
    const end = textStarts[word + 1]!;
    for (let place = textStarts[word]!; place < end; place++) {
      const text = texts[place]!;
      if (found && marks[text] === 0) found.push(text);
      marks[text]! |= bit;
    }
  }
}

/** The same where only some texts count. Others may get the bit as well. */
export function markThoseWith(
  part: WordPart,
  words: readonly number[],
  marks: Uint8Array,
  bit: number,
  wanted: readonly number[],
) {
  const { textStarts, texts } = part;
  for (const word of words) {
    const start = textStarts[word]!;
    const end = textStarts[word + 1]!;
    if (end - start < LOOKUP_COST * wanted.length) {
      for (let place = start; place < end; place++) marks[texts[place]!]! |= bit;
    } else {
      for (const text of wanted) if (findUse(part, word, text) >= 0) marks[text]! |= bit;
    }
  }
}

/** How often a text holds the words. */
export function countUsesIn(part: WordPart, words: readonly number[], text: number): number {
  let count = 0;
  for (const word of words) {
    const use = findUse(part, word, text);
    if (use >= 0) count += part.counts[use]!;
  }
  return count;
}

/** Where it stands that a text holds a word; less than 0 if it does not. */
function findUse({ textStarts, texts }: WordPart, word: number, text: number): number {
  let low = textStarts[word]!;
  let high = textStarts[word + 1]!;
  while (low < high) {
    const middle = (low + high) >>> 1;
    if (texts[middle]! < text) low = middle + 1;
    else high = middle;
  }
  return low < textStarts[word + 1]! && texts[low] === text ? low : -1;
}

export function countTextsWith({ textStarts, lengths }: WordPart, words: readonly number[]): number {
  const count = words.reduce((sum, word) => sum + textStarts[word + 1]! - textStarts[word]!, 0);
  // A text that holds several of the words was counted for each of them.
  return Math.min(count, lengths.length);
}

/** The number of the first word that does not come before this one. */
function findPlace(part: WordPart, wanted: string): number {
  return bisect(countWords(part), (word) => comesBefore(part, word, wanted));
}

/** Letter by letter, since each search compares thousands of words and cutting them out would take longer. */
function comesBefore({ words, wordStarts }: WordPart, word: number, wanted: string): boolean {
  const start = wordStarts[word]! + 1;
  for (let place = 0; place < wanted.length; place++) {
    // The line break behind a word comes before every letter, and so does the end.
    const letter = words.charCodeAt(start + place) || 0;
    const wantedLetter = wanted.charCodeAt(place);
    if (letter !== wantedLetter) return letter < wantedLetter;
  }
  return false;
}

function findWordAt(part: WordPart, place: number): number {
  return bisect(countWords(part), (word) => part.wordStarts[word + 1]! <= place);
}

function countWords({ wordStarts }: WordPart): number {
  return wordStarts.length - 1;
}

/** The first number for which `isBefore` is false. */
function bisect(count: number, isBefore: (number: number) => boolean): number {
  let low = 0;
  let high = count;
  while (low < high) {
    const middle = (low + high) >>> 1;
    if (isBefore(middle)) low = middle + 1;
    else high = middle;
  }
  return low;
}
