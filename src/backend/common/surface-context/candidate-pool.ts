/*
 * Chooses a limited pool of memories in three rounds: a quota for each age, then talk and other
 * telling types, then whatever is left. All rounds feed one map, which refuses duplicates and
 * stops at the limit, so earlier rounds have precedence.
 */
import { isImportedTalk } from '../imports/imported.js';
import { newestFirst, type StoredEntry } from '../records/memory-entry.js';
import { ageInDays } from './entry-facts.js';

/** Each age's share of the pool; a record belongs to the first age that it is below. */
const AGES = [
  { belowDays: 1, share: 0.2 },
  { belowDays: 7, share: 0.25 },
  { belowDays: 30, share: 0.25 },
  { belowDays: 90, share: 0.2 },
  { belowDays: Number.POSITIVE_INFINITY, share: 0.1 },
];

const TELLING_TYPES = [
  'milestone',
  'decision',
  'journal_entry',
  'cursor_chat',
  'conversation',
  'imported_chatgpt_memory',
  'document_chunk',
];

type PoolOptions = {
  limit: number;
  nowMs: number;
  /** Shuffles what may come in. */
  random?: () => number;
};

/** Memories of every age, so that one busy week does not hide the rest of a life. */
export function getCrossSectionalMemories(
  entries: readonly StoredEntry[],
  { limit, nowMs, random }: PoolOptions,
): StoredEntry[] {
  const ordered = newestFirst(entries);
  const arrange = (list: StoredEntry[]) => (random ? shuffle(list, random) : list);
  const buckets = AGES.map((): StoredEntry[] => []);
  for (const entry of ordered) {
    const age = ageInDays(entry, nowMs);
    // The last age has no upper bound, so older records find a bucket, too; a timestamp in the
    // future gives a negative age and lands in the first.
    buckets[AGES.findIndex(({ belowDays }) => age < belowDays)]!.push(entry);
  }

  const pool = new Map<string, StoredEntry>();
  AGES.forEach(({ share }, place) => {
    // With a limit of 120 the quotas are 24, 30, 30, 24 and 12. Places that a thin age leaves open
    // go to the later rounds.
    offer(arrange(buckets[place]!).slice(0, Math.round(limit * share)));
  });
  offer(arrange(ordered.filter((entry) => TELLING_TYPES.includes(entry.type) || isImportedTalk(entry))));
  offer(arrange(ordered));
  return [...pool.values()];

  function offer(offered: StoredEntry[]): void {
    for (const entry of offered) {
      if (pool.size >= limit) return;
      // Equal time and equal first 40 characters mean the same memory, even under different ids;
      // the first one offered stays.
      const key = `${entry.timestamp} ${entry.content.slice(0, 40)}`;
      if (!pool.has(key)) pool.set(key, entry);
    }
  }
}

function shuffle<T>(items: readonly T[], random: () => number): T[] {
  // Works on a copy, because `ordered` must stay sorted for the rounds that follow. The swap
  // partner may be the item itself, which an even shuffle needs.
  const shuffled = [...items];
  for (let last = shuffled.length - 1; last > 0; last -= 1) {
    const other = Math.floor(random() * (last + 1));
    [shuffled[last], shuffled[other]] = [shuffled[other]!, shuffled[last]!];
  }
  return shuffled;
}
