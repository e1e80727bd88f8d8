/*
 * Tells whether a dated text repeats one of a list, comparing year, opening and long words in that
 * order.
 */
import { textOf } from '#shared/values/unknown-values.js';

type DatedText = { content?: unknown; eventDate?: unknown };

/**
 * Compared after lower-casing and trimming; a shorter text has to be equal as a whole.
 */
const OPENING_LENGTH = 40;
/** Shorter words are in every sentence. */
const MIN_WORD_LENGTH = 4;
/**
 * Has to be exceeded: 3 of 5 words is 0.6 and no match, 4 of 5 is 0.8 and one.
 */
const MAX_SHARED_WORDS = 0.6;

/** Whether one of the items tells of the same event, in these or in similar words. */
export function fuzzyMatchesExisting(candidate: DatedText, items: readonly DatedText[]): boolean {
  const text = normalize(candidate);
  const year = readYear(candidate);
  const words = readWords(text);
  return items.some((item) => {
    const otherYear = readYear(item);
    // Only two known years can differ; an undated text is still compared by its words.
    if (year && otherYear && year !== otherYear) return false;
    const otherText = normalize(item);
    if (text.slice(0, OPENING_LENGTH) === otherText.slice(0, OPENING_LENGTH)) return true;
    const otherWords = readWords(otherText);
    const sharedCount = [...words].filter((word) => otherWords.has(word)).length;
    // Dividing by the larger set keeps a short text from matching a long one that merely contains
    // its words.
    return sharedCount / Math.max(words.size, otherWords.size) > MAX_SHARED_WORDS;
  });
}

function normalize({ content }: DatedText): string {
  return textOf(content).toLowerCase().trim();
}

function readYear({ eventDate }: DatedText): string {
  return textOf(eventDate).slice(0, 4);
}

function readWords(text: string): Set<string> {
  return new Set(text.split(/\s+/).filter((word) => word.length >= MIN_WORD_LENGTH));
}
