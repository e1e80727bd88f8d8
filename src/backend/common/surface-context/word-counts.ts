import type { StoredEntry } from '../records/memory-entry.js';
import { projectsOf } from './entry-facts.js';

const MAX_HINTS = 15;
const MAX_FREQUENT_WORDS = 10;
const MAX_TOPICS = 5;

/** Shorter words are passed over anyway. */
const COMMON_WORDS = new Set(
  (
    'will have this that with from they know want been good much some time very when come here just like long ' +
    'make many over such take than them well were'
  ).split(' '),
);

/** How often each text occurs, in order of first appearance; whole numbers come before all others. */
export function countOccurrences(items: readonly string[]): [string, number][] {
  const counts: Record<string, number> = Object.create(null);
  for (const item of items) counts[item] = (counts[item] ?? 0) + 1;
  return Object.entries(counts);
}

/** What the memories are about: words that come back, and their projects. */
export function extractContextHints(entries: readonly StoredEntry[]): string[] {
  const frequentWords = countWords(entries.map(({ content }) => content).join(' '))
    .filter(([, count]) => count >= 2)
    .slice(0, MAX_FREQUENT_WORDS)
    .map(([word]) => word);
  return [...new Set([...frequentWords, ...projectsOf(entries)])].slice(0, MAX_HINTS);
}

/** A hint of both lists moves ahead. */
export function mergeContextHints(existing: readonly string[], added: readonly string[]): string[] {
  return mostFrequentFirst(countOccurrences([...existing, ...added]))
    .slice(0, MAX_HINTS)
    .map(([hint]) => hint);
}

export function extractTopics(text: string): string[] {
  return countWords(text)
    .slice(0, MAX_TOPICS)
    .map(([word]) => word);
}

function countWords(text: string): [string, number][] {
  const words = text.toLowerCase().match(/\w{4,}/g) ?? [];
  return mostFrequentFirst(countOccurrences(words.filter((word) => !COMMON_WORDS.has(word))));
}

function mostFrequentFirst(counts: [string, number][]): [string, number][] {
  return counts.sort(([, a], [, b]) => b - a);
}
