import { isImported } from '#store/imports/imported.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { matchesFilters, type SearchOptions } from '#store/search/search-filters.js';
import type { FoundMemory } from '#store/search/search-memories.js';

type Searches = Pick<MemoryManager, 'titleSearch' | 'wordSearch' | 'getExchanges'>;

const MAX_CHATS = 2;
const TURNS_EACH = 3;

/**
 * What was said in the conversations that a question calls by their titles: first what shares words with it, then how they
 * began. Hardly anybody says the title of a conversation in it, so that no other search finds these.
 */
export async function findNamedChats(
  memoryManager: Searches,
  question: string,
  options: SearchOptions = {},
): Promise<FoundMemory[]> {
  // A canvas has the name of its project, which is said all the time in it.
  const named = await memoryManager.titleSearch(question, { ...options, isNamed: true });
  const openings = named.filter(isImported).slice(0, MAX_CHATS);
  if (openings.length === 0) return [];
  const exchanges = await memoryManager.getExchanges();
  const found: FoundMemory[] = [];
  for (const opening of openings) {
    const tags = opening.tags?.filter((tag) => /^(conversation|session):/.test(tag));
    found.push(...(await memoryManager.wordSearch(question, { tags, max: TURNS_EACH })));
    let next: StoredEntry | undefined = opening;
    for (let count = 0; next && count < TURNS_EACH; count++) {
      found.push(next);
      next = exchanges.findNeighbors(next).after?.records[0];
    }
  }
  return found.filter((memory) => matchesFilters(memory, options));
}
