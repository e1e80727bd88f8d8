import { createWorkSlices } from '#base/processes/work-slices.js';
import { readConversationTitle } from '#shared/memory/conversation-title.js';
import { isAsking } from '#store/exchanges/join-messages.js';
import { isArchived, type StoredEntry, timeOf } from '#store/records/memory-entry.js';
import { conversationOf } from '#store/records/search-indexes.js';
import type { QueryWord } from '#store/words/query-words.js';
import { onceForList } from '../../../memory/once-for-list.js';
import { holdsAll } from './own-facts.js';

/** Finds conversations by what they are called, which often nobody said in them: of each the first question, the latest first. */
export function createNameFinder() {
  const listOpenings = onceForList(readOpenings);

  return async (
    memories: readonly StoredEntry[],
    words: readonly QueryWord[],
    maxCount: number,
  ): Promise<StoredEntry[]> => {
    if (words.length === 0) return [];
    const found: StoredEntry[] = [];
    const slices = createWorkSlices();
    for (const entry of await listOpenings(memories)) {
      if (found.length >= maxCount) break;
      if (slices.isOver()) await slices.next();
      if (holdsAll(readConversationTitle(entry), words)) found.push(entry);
    }
    return found;
  };
}

async function readOpenings(memories: readonly StoredEntry[]): Promise<StoredEntry[]> {
  const openings = new Map<string, StoredEntry>();
  const slices = createWorkSlices();
  for (const entry of memories) {
    if (slices.isOver()) await slices.next();
    const id = conversationOf(entry);
    if (id === undefined || isArchived(entry) || !isAsking(entry)) continue;
    const known = openings.get(id);
    if (!known || timeOf(entry) < timeOf(known)) openings.set(id, entry);
  }
  return [...openings.values()].sort((a, b) => timeOf(b) - timeOf(a));
}
