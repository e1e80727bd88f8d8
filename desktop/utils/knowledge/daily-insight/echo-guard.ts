import type { DailyInsight } from '#shared/profile/daily-insight.js';

const ECHO_THRESHOLD = 0.5;

/** Shown earlier insights, models copy them. Two insights of their own share about a tenth of their words. */
export function isEcho(content: string, priorInsights: readonly DailyInsight[]): boolean {
  return priorInsights.some((insight) => lexicalSimilarity(content, insight.content) > ECHO_THRESHOLD);
}

/** The share of their words that two texts have in common, from 0 to 1. */
function lexicalSimilarity(first: string, second: string): number {
  const [words, others] = [wordsOf(first), wordsOf(second)];
  const shared = [...words].filter((word) => others.has(word)).length;
  return shared === 0 ? 0 : shared / (words.size + others.size - shared);
}

function wordsOf(text: string): Set<string> {
  return new Set(text.toLowerCase().match(/[\p{L}\p{M}\p{N}']+/gu));
}
