import type { MemoryManager } from '#store/memory-manager.js';
import { isOutside } from '#store/privacy/audience.js';
import type { SearchOptions } from '#store/search/search-filters.js';
import { DEFAULT_MAX, type FoundMemory } from '#store/search/search-memories.js';
import { isMemo } from '#store/search/search-ranking.js';
import { readQueryWords } from '#store/words/query-words.js';

type Searches = Pick<
  MemoryManager,
  | 'compareMeaning'
  | 'getExchanges'
  | 'getRelationshipsMap'
  | 'hybridSearch'
  | 'substringSearch'
  | 'titleSearch'
  | 'wordSearch'
>;

/** Of all that is found, so much at most is there for the title of its conversation alone. */
const TITLED_PART = 1 / 5;
/**
 * A search by meaning fills its list with whatever is least unlike, and one by words with all that shares a single one. What is
 * less like the question than this has nothing to do with it, and would only tell other programs of the user's life.
 */
const MIN_LIKENESS = 0.3;

/**
 * Finds memories by meaning and by the very text, by their words, which hardly ever stand together, and by the titles of their
 * conversations. They take turns: something is always alike in meaning, and what holds the words would find no place behind it.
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
  const sharing = await findSharing(memoryManager, text, options);
  const max = Math.ceil((options.max ?? DEFAULT_MAX) * TITLED_PART);
  const titled = await memoryManager.titleSearch(text, { ...options, max });
  const lists = [fitting, sharing, titled];
  const longest = Math.max(...lists.map(({ length }) => length));
  const inTurn = Array.from({ length: longest }, (_, place) => lists.map((list) => list[place])).flat();
  const exchanges = await memoryManager.getExchanges();
  const found = await exchanges.pickOnce(inTurn.filter((memory) => memory !== undefined));
  const told = isOutside() ? await leaveOutUnlike(found) : found;
  return { found: told.slice(0, options.max), isByWords };

  async function leaveOutUnlike(memories: FoundMemory[]): Promise<FoundMemory[]> {
    const idsOf = (memory: FoundMemory) => exchanges.find(memory).records.map(({ id }) => id);
    // Without the language model, the words have to do.
    const likeness = await memoryManager
      .compareMeaning(text, memories.flatMap(idsOf))
      .catch(() => new Map<string, number>());
    // A single word of the question may stand anywhere, but not its very text, nor all of its words.
    const isTelling = readQueryWords(text).length > 1;
    const sure = [
      ...fitting.filter(({ __score }) => __score === undefined),
      ...sharing.filter(({ __score }) => isTelling && __score === 1),
      ...titled,
    ];
    const sureIds = new Set(sure.map(({ id }) => id));
    return memories.filter((memory) => {
      const ids = idsOf(memory);
      const known = ids.flatMap((id) => likeness.get(id) ?? []);
      return known.length === 0 || Math.max(...known) >= MIN_LIKENESS || ids.some((id) => sureIds.has(id));
    });
  }
}

/** A memo stands for what it sums up, but not for what holds more of the words than the memo does. */
async function findSharing(memoryManager: Searches, text: string, options: SearchOptions) {
  const sharing = await memoryManager.wordSearch(text, options);
  const memos = new Map(sharing.filter(isMemo).map(({ id, __score }) => [id, __score]));
  if (!options.collapse || memos.size === 0) return sharing;
  const relations = await memoryManager.getRelationshipsMap();
  return sharing.filter((memory) => {
    const related = relations.get(memory.id) ?? [];
    return isMemo(memory) || !related.some((id) => (memos.get(id) ?? 0) >= memory.__score);
  });
}
