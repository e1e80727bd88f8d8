import { createWorkSlices, filterInSlices } from '#base/processes/work-slices.js';
import { cutText } from '#shared/texts/cut-text.js';
import { meanVector } from '../embeddings/embedding-vector.js';
import type { Embedder } from '../embeddings/profile-embedder.js';
import type { ToldCore, ToldRecords } from '../privacy/told-records.js';
import { isArchived, type StoredEntry } from '../records/memory-entry.js';
import { listEarlierPortraits, PORTRAIT_TYPE } from '../records/portraits.js';
import { createRelationIndex } from '../records/search-indexes.js';
import type { StoredRecords } from '../records/stored-records.js';
import type { VectorIndex } from '../vectors/vector-index.js';
import { listHolding } from '../words/list-holding.js';
import { createLiteralMatch } from '../words/literal-match.js';
import { searchWords } from '../words/word-search.js';
import { hasFilters, matchesFilters, type SearchOptions } from './search-filters.js';
import { createRanking, isMemo } from './search-ranking.js';
import { searchTitles, type TitleSearchOptions } from './title-search.js';

/** A copy of a memory that was found by its meaning, with its similarity to the query. */
type SimilarMemory = StoredEntry & { __score: number };
/** One that was found by its text has no similarity. */
export type FoundMemory = StoredEntry & { __score?: number };

type SearchServices = {
  core: ToldCore;
  index: VectorIndex;
  getEmbedder: () => Promise<Embedder>;
  resolveNotebookPage: (pageId: string) => Promise<StoredEntry | null | undefined>;
};

export const DEFAULT_MAX = 20;
const MAX_CANDIDATES = 50;
const MAX_QUERY_LENGTH = 512;
/** Reading so many letters, and more for each memory that is found meanwhile, takes less than listing all that match. */
const FIRST_LETTERS = 25_000;
const LETTERS_FOR_EACH = 5000;
const NOTEBOOK_PREFIX = 'nb_';
/** How many times the wanted number is looked at, as long as filters leave too few. */
const WIDER = [1, 4, 16];

export function createMemorySearch({ core, index, getEmbedder, resolveNotebookPage }: SearchServices) {
  /** Memories are compared with the text that they were just searched for: its vector is made once. */
  let lastQuery: { text: string; vector: Promise<number[]> } | undefined;

  function embedQuery(query: string): Promise<number[]> {
    const text = cutText(query, MAX_QUERY_LENGTH);
    if (lastQuery?.text === text) return lastQuery.vector;
    const asked = { text, vector: getEmbedder().then(async (embed) => meanVector(await embed(text))) };
    lastQuery = asked;
    // The model may be there the next time.
    asked.vector.catch(() => {
      if (lastQuery === asked) lastQuery = undefined;
    });
    return asked.vector;
  }

  /** How alike memories are to a text, by their ids; those without a vector are missing. Rejects without the model. */
  async function compareMeaning(text: string, ids: readonly string[]): Promise<ReadonlyMap<string, number>> {
    const vectors = await index.read();
    if (vectors.isEmpty || ids.length === 0) return new Map();
    return vectors.scoresOf(await embedQuery(text), ids);
  }

  /** Finds memories by meaning; rejects when the model is not there. */
  async function vectorSearch(query: string, maxCount = 10): Promise<SimilarMemory[]> {
    return findSimilar(await core.grouped(), query, maxCount);
  }

  async function findSimilar(
    records: ToldRecords,
    query: string,
    maxCount: number,
    options: SearchOptions = fitTo(records),
  ): Promise<SimilarMemory[]> {
    const vectors = await index.read();
    if (vectors.isEmpty) return [];
    await records.prepare();
    const queryVector = await embedQuery(query);
    const found: SimilarMemory[] = [];
    let seen = 0;
    // Where filters drop some of the nearest memories, the next ones take their places.
    for (const factor of hasFilters(options) ? WIDER : [1]) {
      const nearest = vectors.findNearest(queryVector, factor * maxCount);
      for (const { item: id, score } of nearest.slice(seen)) {
        if (found.length >= maxCount) return found;
        const entry = records.get(id) ?? (await findNotebookPage(id));
        if (entry && !isArchived(entry) && matchesFilters(entry, options)) {
          found.push({ ...entry, __score: score });
        }
      }
      seen = nearest.length;
    }
    return found;
  }

  async function findNotebookPage(id: string): Promise<StoredEntry | null | undefined> {
    if (!id.startsWith(NOTEBOOK_PREFIX)) return undefined;
    // A page that cannot be read must not cost the user the other results.
    return resolveNotebookPage(id.slice(NOTEBOOK_PREFIX.length)).catch(() => undefined);
  }

  /** Finds memories that hold the query's text, in the order of the store. */
  async function substringSearch(query: string, options: SearchOptions = {}): Promise<StoredEntry[]> {
    const { max = DEFAULT_MAX } = options;
    const records = await core.recent();
    const memories = records.memories();
    const match = createLiteralMatch(query);
    const filters = fitTo(records, options);
    const isSearched = (entry: StoredEntry) => !isArchived(entry) && matchesFilters(entry, filters);
    const found: StoredEntry[] = [];
    let place = 0;
    // Of a text that stands in half of all memories, the first ones are read sooner than all are listed.
    for (let left = FIRST_LETTERS; left > 0 && place < memories.length; place++) {
      if (!(found.length < max)) return found;
      const entry = memories[place]!;
      left -= entry.content.length;
      if (!isSearched(entry) || !match.isIn(entry)) continue;
      found.push(entry);
      left += LETTERS_FOR_EACH;
    }
    const candidates = new Set<StoredEntry | undefined>();
    const slices = createWorkSlices();
    for (const { entries, words } of await core.readParts()) {
      if (slices.isOver()) await slices.next();
      for (const number of match.findCandidates(words)) candidates.add(entries[number]);
    }
    for (; place < memories.length && found.length < max; place++) {
      const entry = memories[place]!;
      if (candidates.has(entry) && isSearched(entry) && match.isInCandidate(entry)) found.push(entry);
    }
    return found;
  }

  /**
   * Finds memories by the words that they share with a text, also without the model. Nothing is collapsed here: a memo seldom
   * holds the fact that was asked for, and this search is the one that finds it.
   */
  async function wordSearch(text: string, options: SearchOptions = {}): Promise<SimilarMemory[]> {
    const filters = fitTo(await core.searched(), options);
    return searchWords(await core.readParts(), text, filters);
  }

  /** Finds conversations by their titles. */
  async function titleSearch(text: string, options: TitleSearchOptions = {}): Promise<SimilarMemory[]> {
    const records = await core.searched();
    return searchTitles(records, await core.readParts(), text, options);
  }

  /** All memories that hold all words of a text, in no order. */
  async function listWithWords(text: string, given: SearchOptions = {}): Promise<StoredEntry[]> {
    const records = await core.searched();
    const options = fitTo(records, given);
    const isSearched = (entry: StoredEntry) => !isArchived(entry) && matchesFilters(entry, options);
    const holding = await listHolding(await core.readParts(), text, isSearched);
    if (!options.collapse) return holding;
    await records.indexBy(createRelationIndex).prepare();
    return withoutSummedUp(holding, records);
  }

  /** Finds memories by meaning and by text, best first. */
  async function hybridSearch(query: string, given: SearchOptions = {}): Promise<FoundMemory[]> {
    const max = Math.max(1, given.max ?? DEFAULT_MAX);
    const candidateCount = Math.min(MAX_CANDIDATES, Math.ceil(2 * max));
    const records = await core.searched();
    const options = fitTo(records, given);
    const parts = await core.readParts();
    const relations = records.indexBy(createRelationIndex);
    await relations.prepare();
    if (relations.getMap().size > 0) await records.prepare();
    const { rank, pickMatches } = createRanking(records, options);

    const similar = await findSimilar(records, query, candidateCount, options);
    const textScore = query.trim() === '' ? 0 : 1;
    const matches = await pickMatches(parts, createLiteralMatch(query), textScore, candidateCount);
    const candidates: { entry: FoundMemory; base: number }[] = [
      ...similar.map((entry) => ({ entry, base: entry.__score })),
      ...matches.map((entry) => ({ entry, base: textScore })),
    ];
    const memoIds = new Set(candidates.filter(({ entry }) => isMemo(entry)).map(({ entry }) => entry.id));

    // A record that both searches found comes once, with the better of its ranks.
    const ranked = new Map<string, { entry: FoundMemory; score: number }>();
    for (const { entry, base } of candidates) {
      const score = Math.max(ranked.get(entry.id)?.score ?? 0, rank(entry, base, memoIds));
      ranked.set(entry.id, { entry, score });
    }
    const results = [...ranked.values()].sort((a, b) => b.score - a.score).map(({ entry }) => entry);
    return (options.collapse ? await withoutSummedUp(results, records) : results).slice(0, max);
  }

  return {
    vectorSearch,
    compareMeaning,
    substringSearch,
    wordSearch,
    titleSearch,
    listWithWords,
    hybridSearch,
  };
}

/** Leaves out what whoever asks may not be told, or would take for true by mistake. */
function fitTo(records: ToldRecords, options: SearchOptions = {}): SearchOptions {
  const outdated = options.withEarlierPortraits
    ? undefined
    : listEarlierPortraits(records.find({ type: PORTRAIT_TYPE }));
  return { ...options, isTold: records.isTold, outdated };
}

/** Leaves out what a memo among the memories sums up. */
async function withoutSummedUp<Memory extends StoredEntry>(
  found: Memory[],
  records: StoredRecords,
): Promise<Memory[]> {
  const relations = records.indexBy(createRelationIndex).getMap();
  const memoIds = new Set(found.filter(isMemo).map(({ id }) => id));
  const isAlone = (entry: Memory) => isMemo(entry) || !relations.get(entry.id)?.some((id) => memoIds.has(id));
  return filterInSlices(found, isAlone, { pauseMs: 0 });
}
