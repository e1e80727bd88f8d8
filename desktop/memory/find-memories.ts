import type { MemoryManager } from '#store/memory-manager.js';
import type { SearchOptions } from '#store/search/search-filters.js';
import type { FoundMemory } from '#store/search/search-memories.js';

type Searches = Pick<
  MemoryManager,
  'hybridSearch' | 'substringSearch' | 'wordSearch' | 'getRelationshipsMap'
>;

/**
 * Finds memories by meaning and by the very text, and after these by its words: several hardly ever stand together, and what
 * holds them apart from each other may be what is meant.
 */
export async function findMemories(
  memoryManager: Searches,
  text: string,
  options: SearchOptions,
): Promise<{ found: FoundMemory[]; isByWords: boolean }> {
  let isByWords = false;
  const fitting = await memoryManager
    .hybridSearch(text, options)
    // An imported backup has vectors, but not always the language model that they need.
    .catch((): Promise<FoundMemory[]> => {
      isByWords = true;
      return memoryManager.substringSearch(text, options);
    });
  const isShown = await createShownTest(memoryManager, fitting, options);
  const sharing = (await memoryManager.wordSearch(text, options)).filter(isShown);
  return { found: [...fitting, ...sharing].slice(0, options.max), isByWords };
}

/** Tells the memories that are not among those found, and that none of these sums up. */
async function createShownTest(
  memoryManager: Searches,
  found: FoundMemory[],
  { collapse }: SearchOptions,
): Promise<(memory: FoundMemory) => boolean> {
  const ids = new Set(found.map(({ id }) => id));
  const memos = new Set(found.filter(({ type }) => type === 'memo').map(({ id }) => id));
  const relations = collapse && memos.size > 0 ? await memoryManager.getRelationshipsMap() : undefined;
  return ({ id }) => !ids.has(id) && !relations?.get(id)?.some((other) => memos.has(other));
}
