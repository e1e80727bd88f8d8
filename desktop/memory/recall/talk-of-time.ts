import { createWorkSlices, filterInSlices, sortInSlices } from '#base/processes/work-slices.js';
import { isTalk } from '#store/exchanges/group-exchanges.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { isArchived, type StoredEntry, timeOf } from '#store/records/memory-entry.js';
import { conversationOf } from '#store/records/search-indexes.js';
import { matchesFilters, type SearchOptions } from '#store/search/search-filters.js';

/** How much was said, and the memory that says most of it. */
type Talk = { length: number; largest: StoredEntry };

/** What is longer was mostly pasted, and tells no more of what a time was about. */
const COUNTED_LENGTH = 2000;

/**
 * What the user talked about in a time, the oldest first: of the whole time, and of the largest conversations. For those who
 * name a time and nothing else, since no word and no meaning leads there.
 */
export async function findTalkOfTime(
  memoryManager: Pick<MemoryManager, 'getMemories' | 'getExchanges'>,
  { max, ...filters }: SearchOptions & { max: number },
): Promise<StoredEntry[]> {
  const isMeant = (memory: StoredEntry) =>
    matchesFilters(memory, filters) && !isArchived(memory) && (filters.type || isTalk(memory));
  const memories = await filterInSlices(await memoryManager.getMemories(), isMeant, { pauseMs: 0 });
  const conversations = await joinConversations(memories);
  // A single conversation may have gone on all day.
  const unsorted = conversations.length < max ? memories.map(toTalk) : conversations;
  const talks = await sortInSlices(unsorted, (a, b) => timeOf(a.largest) - timeOf(b.largest));
  const count = Math.min(max, talks.length);
  const largest = Array.from({ length: count }, (_, part) => {
    const [start, end] = [part, part + 1].map((number) => Math.floor((number * talks.length) / count));
    return talks.slice(start, end).reduce((a, b) => (b.length > a.length ? b : a)).largest;
  });
  return (await memoryManager.getExchanges()).listWhole(largest);
}

async function joinConversations(memories: readonly StoredEntry[]): Promise<Talk[]> {
  const conversations = new Map<string, Talk>();
  const slices = createWorkSlices();
  for (const memory of memories) {
    if (slices.isOver()) await slices.next();
    const conversation = conversationOf(memory) ?? memory.id;
    const talk = toTalk(memory);
    const known = conversations.get(conversation);
    if (!known) conversations.set(conversation, talk);
    else {
      known.length += talk.length;
      if (talk.length > toTalk(known.largest).length) known.largest = memory;
    }
  }
  return [...conversations.values()];
}

function toTalk(memory: StoredEntry): Talk {
  return { length: Math.min(memory.content.length, COUNTED_LENGTH), largest: memory };
}
