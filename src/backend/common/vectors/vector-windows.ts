import { isAsLongAs } from '#shared/texts/is-as-long-as.js';

const LONGEST_WHOLE_TEXT = 1024;
const WINDOW_LENGTH = 1000;
const WINDOW_DISTANCE = 850;
const MAX_WINDOWS = 8;
const MIN_LENGTH = 20;

/** The parts of a text that get a vector each: the whole text, or overlapping windows over its beginning. */
export function chunkText(text: string): string[] {
  if (text.length <= LONGEST_WHOLE_TEXT) return [text];
  const count = Math.min(MAX_WINDOWS, Math.ceil(text.length / WINDOW_DISTANCE));
  return Array.from({ length: count }, (_, number) => {
    const start = number * WINDOW_DISTANCE;
    return text.slice(start, start + WINDOW_LENGTH);
  });
}

/** Shorter texts say too little for a vector. */
export function isWorthEmbedding(text: string): boolean {
  return isAsLongAs(MIN_LENGTH, text.trim());
}
