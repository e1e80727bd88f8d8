import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { DECK } from '../../../config/glimmerwork-deck.js';
import { listManifests } from './piece-library.js';

export type RecentHistory = {
  /** Newest first. */
  labels: string[];
  /** What most of them were made with. */
  overworked: string | null;
  /** Cards that none of them used; empty unless something is overworked. */
  untraveled: string[];
};

const MAX_ENTRIES = 8;
/** Fewer pieces show no habit. */
const MIN_ENTRIES_OF_HABIT = 6;
const MIN_SAME_OF_HABIT = 5;
const MAX_SUGGESTIONS = 3;

/** The newest pieces of a category, so that the next one can be another. What cannot be read is left out. */
export async function readRecentHistory(libraryDir: string, category: string): Promise<RecentHistory> {
  const entries = (await readEntries(libraryDir, category)).slice(0, MAX_ENTRIES);
  const labels = entries.map(({ label }) => label);
  const overworked = findHabit(entries.map(({ detected }) => detected));
  const used = new Set(entries.map(({ craft }) => craft));
  const cards = [...DECK.techniques, ...DECK.stacks].map(({ name }) => name);
  const untraveled = overworked ? cards.filter((name) => !used.has(name)).slice(0, MAX_SUGGESTIONS) : [];
  return { labels, overworked, untraveled };
}

async function readEntries(libraryDir: string, category: string) {
  const manifests = await listManifests(libraryDir);
  return manifests
    .filter((manifest) => manifest.category === category && textOf(manifest.title))
    .map(({ title, prompt, detected }) => {
      const { craft, seeds } = recordOf(prompt);
      const style = textOf(detected) || textOf(listOf(seeds)[0]);
      return {
        label: style ? `"${title}" (${style})` : `"${title}"`,
        craft: textOf(craft),
        detected: textOf(detected),
      };
    });
}

function findHabit(stacks: string[]): string | null {
  if (stacks.length < MIN_ENTRIES_OF_HABIT) return null;
  const isHabit = (stack: string) => stacks.filter((each) => each === stack).length >= MIN_SAME_OF_HABIT;
  return stacks.find((stack) => stack && isHabit(stack)) ?? null;
}
