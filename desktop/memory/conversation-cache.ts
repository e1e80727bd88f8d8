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
  /** Their sources are known once `whenKnown` is over. Until then, the others are read. */
  late?: { conversations: ReadonlySet<string>; whenKnown: Promise<unknown> };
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
  let known = new Map<string, Known<Result>>();

  return async function readConversations(
    memories: Records,
    { read, findSource, late, pauseMs }: Work<Result>,
  ): Promise<Result[]> {
    const groups = [...(await groupByConversation(memories))];
    const next: typeof known = new Map();
    const slices = createWorkSlices({ pauseMs });

    async function readAll(some: typeof groups): Promise<void> {
      for (const [conversation, records] of some) {
        if (slices.isOver()) await slices.next();
        const source = findSource?.(conversation);
        const earlier = known.get(conversation);
        const isKnown = earlier && earlier.source === source && isSameList(earlier.records, records);
        const result = isKnown ? earlier.result : await read(records);
        const found = { records, source, result };
        next.set(conversation, found);
        // Whoever asks meanwhile need not read it again.
        known.set(conversation, found);
      }
    }

    await readAll(groups.filter(([conversation]) => !late?.conversations.has(conversation)));
    if (late) {
      await late.whenKnown;
      await readAll(groups.filter(([conversation]) => late.conversations.has(conversation)));
    }
    known = next;
    return groups.map(([conversation]) => next.get(conversation)!.result);
  };
}

/** The store never changes a record: it puts another in its place. */
function isSameList(one: Records, other: Records): boolean {
  return (
    one === other || (one.length === other.length && one.every((entry, place) => entry === other[place]))
  );
}
