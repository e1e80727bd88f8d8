import { createWorkSlices } from '#base/processes/work-slices.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { onceForList } from '#store/records/once-for-list.js';
import { conversationOf } from '#store/records/search-indexes.js';

type Records = readonly StoredEntry[];
type Known<Result> = { records: Records; source: unknown; result: Result };

type Work<Result> = {
  /** Gets the records of a conversation; those that belong to none come together, and may be very many. */
  read(records: Records): Result | Promise<Result>;
  /** What else the result is made of, by the conversation's id: another object once it has changed. */
  findSource?(conversation: string): object | undefined;
  /** Between two slices, while nobody waits for the result. */
  pauseMs?: number;
};

/** Under the empty name, all that belongs to no conversation. */
const groupByConversation = onceForList(async (memories) => {
  const groups = new Map<string, StoredEntry[]>();
  const slices = createWorkSlices();
  let last: { tags: StoredEntry['tags']; group: StoredEntry[] } | undefined;
  for (const entry of memories) {
    // Most records share the list of their tags with the one before.
    if (!last || entry.tags !== last.tags) {
      if (slices.isOver()) await slices.next();
      const conversation = conversationOf(entry) ?? '';
      const group = groups.get(conversation) ?? [];
      groups.set(conversation, group);
      last = { tags: entry.tags, group };
    }
    last.group.push(entry);
  }
  return groups;
});

/**
 * Keeps what was worked out of each conversation. After a change, only those that have changed are read again: to go through
 * ten years after each message would keep the next screen waiting.
 */
export function createConversationCache<Result>() {
  const known = new Map<string, Known<Result>>();

  return async function readConversations(
    memories: Records,
    { read, findSource, pauseMs }: Work<Result>,
  ): Promise<Result[]> {
    const groups = await groupByConversation(memories);
    for (const conversation of known.keys()) if (!groups.has(conversation)) known.delete(conversation);
    const results: Result[] = [];
    const slices = createWorkSlices({ pauseMs });
    for (const [conversation, records] of groups) {
      if (slices.isOver()) await slices.next();
      const source = findSource?.(conversation);
      const earlier = known.get(conversation);
      const isKnown = earlier && earlier.source === source && isSameList(earlier.records, records);
      const result = isKnown ? earlier.result : await read(records);
      known.set(conversation, { records, source, result });
      results.push(result);
    }
    return results;
  };
}

/** The store never changes a record: it puts another in its place. */
function isSameList(one: Records, other: Records): boolean {
  return (
    one === other || (one.length === other.length && one.every((entry, place) => entry === other[place]))
  );
}
