import type { WordPart } from './word-part.js';

/** The numbers of the words that begin like this. */
export function findWordsFrom(part: WordPart, beginning: string): number[] {
  const found: number[] = [];
  for (let word = findPlace(part, beginning); word < countWords(part); word++) {
    if (!part.words.startsWith(beginning, part.wordStarts[word]! + 1)) break;
    found.push(word);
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

/** Sets a bit for each text that holds one of the words. */
export function markTextsWith(
  { textStarts, texts }: WordPart,
  words: readonly number[],
  marks: Uint8Array,
  bit: number,
) {
  for (const word of words) {
    const end = textStarts[word + 1]!;
    for (let place = textStarts[word]!; place < end; place++) marks[texts[place]!]! |= bit;
  }
}

/** How often a text holds the words. */
export function countUsesIn(
  { textStarts, texts, counts }: WordPart,
  words: readonly number[],
  text: number,
): number {
  let count = 0;
  for (const word of words) {
    const start = textStarts[word]!;
    const end = textStarts[word + 1]!;
    const place = start + bisect(end - start, (number) => texts[start + number]! < text);
    if (place < end && texts[place] === text) count += counts[place]!;
  }
  return count;
}

export function countTextsWith({ textStarts, lengths }: WordPart, words: readonly number[]): number {
  const count = words.reduce((sum, word) => sum + textStarts[word + 1]! - textStarts[word]!, 0);
  // A text that holds several of the words was counted for each of them.
  return Math.min(count, lengths.length);
}

/** The number of the first word that does not come before this one. */
function findPlace(part: WordPart, wanted: string): number {
  return bisect(countWords(part), (word) => readWord(part, word) < wanted);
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
