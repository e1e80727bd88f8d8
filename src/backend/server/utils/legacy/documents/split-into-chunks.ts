import { countWords } from '#shared/texts/count-words.js';

const MIN_WORDS = 50;
const MAX_WORDS = 400;

/** Parts of a text that are long enough to tell something, and short enough to be found by it. */
export function splitIntoChunks(text: string): string[] {
  const chunks: string[] = [];
  let pending = '';
  for (const paragraph of splitTrimmed(text, /\n\s*\n/)) {
    if (countWords(paragraph) <= MAX_WORDS) {
      add(paragraph, '\n\n');
      continue;
    }
    if (countWords(pending) >= MIN_WORDS) chunks.push(pending);
    pending = '';
    for (const sentence of splitTrimmed(paragraph, /[.!?]+/)) add(sentence, '. ');
  }
  const last = chunks.at(-1);
  if (
    pending &&
    last &&
    countWords(pending) < MIN_WORDS &&
    countWords(last) + countWords(pending) <= MAX_WORDS
  ) {
    chunks[chunks.length - 1] = `${last}\n\n${pending}`;
  } else if (pending) {
    chunks.push(pending);
  }
  return chunks;

  /** What is too short is dropped where the next piece does not fit to it; the document's whole text is kept besides. */
  function add(piece: string, separator: string): void {
    if (pending && countWords(pending) + countWords(piece) > MAX_WORDS) {
      if (countWords(pending) >= MIN_WORDS) chunks.push(pending);
      pending = '';
    }
    pending = pending ? pending + separator + piece : piece;
  }
}

function splitTrimmed(text: string, separator: RegExp): string[] {
  return text
    .split(separator)
    .map((part) => part.trim())
    .filter(Boolean);
}
