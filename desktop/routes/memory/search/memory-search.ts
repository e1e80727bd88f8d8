import { Router } from 'express';
import type { MemorySearchAnswer } from '#shared/memory/memory-search.js';
import { withoutTurn } from '#shared/memory/turn-tag.js';
import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { tagAsker } from '#store/exchanges/tag-asker.js';
import { SUMMARY_TYPES } from '#store/exchanges/user-voice.js';
import { writeForModels } from '#store/exchanges/write-for-models.js';
import { isOutside } from '#store/privacy/audience.js';
import type { MemoryEntry, StoredEntry } from '#store/records/memory-entry.js';
import type { SearchOptions } from '#store/search/search-filters.js';
import { readQueryWords } from '#store/words/query-words.js';
import { completeTalk } from '../../../memory/complete-talk.js';
import { findMemories } from '../../../memory/find-memories.js';
import { isStoreOpen } from '../../../memory/open-memory-store.js';
import { findTalkOfTime } from '../../../memory/recall/talk-of-time.js';
import { type SearchScope, searchWider } from '../../../memory/search-wider.js';
import { onFailure } from '../../../utils/system/http/refusal.js';
import type { MemoryRoutesContext } from '../memory-routes-context.js';
import { readNumber } from '../requests.js';
import { findOnCanvases } from './canvas-results.js';
import { findDocuments } from './document-results.js';
import { createLengthCheck } from './length-check.js';
import { createNotebookFinder } from './notebook-results.js';
import { findOwnFacts } from './own-facts.js';
import { createThingsFinder } from './own-things.js';

type SearchContext = Pick<
  MemoryRoutesContext,
  | 'debugLog'
  | 'getProfileDir'
  | 'ideaStore'
  | 'memoryManager'
  | 'notebookManager'
  | 'projectIndexUtils'
  | 'resolvedPaths'
  | 'todoStore'
>;

/** The search of the interface: through memories, notebook pages and ingested documents. */
export function createMemorySearchRoute(context: SearchContext) {
  const { debugLog, memoryManager, resolvedPaths } = context;
  const { findNotebookPages } = createNotebookFinder(context);
  const findOwnThings = createThingsFinder(context);
  const router = Router();

  router.get(
    '/memory-search',
    onFailure({ error: 'Memory search not available' }),
    async ({ query }, res) => {
      const request = readRequest(query);
      const { scope, mode, filters, results } = isStoreOpen(memoryManager)
        ? { ...(await search(request)), filters: request.filters }
        : { scope: 'global', mode: request.mode, filters: {}, results: [] };
      if (query.meta !== '1') {
        res.json(results);
        return;
      }
      res.json({
        results: await withNeighborCounts(results),
        appliedFilters: { scope, filters, mode },
        resultCount: results.length,
        ...(request.isForEverything && { words: request.words.map(({ stem }) => stem) }),
      } satisfies MemorySearchAnswer);
    },
  );

  async function search(
    request: SearchRequest,
  ): Promise<{ scope: SearchScope; mode: string; results: MemoryEntry[] }> {
    const { text, options, profileId } = request;
    // Before anything is embedded, no search is one by meaning.
    const embedded = await memoryManager.readEmbedded(() => {});
    let mode = embedded.count() > 0 ? request.mode : 'substring';
    const { scope, found } = await searchWider(options, (wanted) =>
      find(request, wanted, () => {
        mode = 'substring';
      }),
    );
    const saysEnough = createLengthCheck(await memoryManager.getExchanges());
    const telling = found.filter(saysEnough);
    const results: MemoryEntry[] = request.isForModels
      ? await completeTalk(memoryManager, telling, request.filters)
      : telling;
    const pages = findNotebookPages({
      profileId,
      text,
      maxCount: Math.floor(options.max / 2),
      isForModels: request.isForModels,
    });
    results.push(...(await orNothing(pages)));

    const documents = findDocuments(resolvedPaths.memoryPath, text, Math.floor(options.max / 3));
    for (const document of await orNothing(documents)) {
      const chunkTag = `source_document:${document.data.sourceName}`;
      if (!results.some(({ tags }) => tags?.includes(chunkTag))) results.push(document);
    }
    if (request.isForEverything) {
      const ids = new Set(results.map(({ id }) => id));
      const [noted, things, facts, named] = await Promise.all([
        orNothing(findOnCanvases(context, request.words, options.max)),
        Promise.all(findOwnThings(text, request.words, options.max).map(orNothing)),
        orNothing(findOwnFacts(context, request.words)),
        orNothing(memoryManager.titleSearch(text, { max: options.max })),
      ]);
      results.push(...noted, ...things.flat(), ...[...facts, ...named].filter(({ id }) => !ids.has(id)));
    }

    const isSummary = ({ type }: MemoryEntry) => SUMMARY_TYPES.includes(type);
    // The user's own words say more than what sums them up.
    const sorted = [...results.filter((entry) => !isSummary(entry)), ...results.filter(isSummary)];
    return {
      scope,
      mode,
      results: request.isForModels
        ? sorted.map((entry) => ({ ...entry, tags: withoutTurn(entry.tags), content: writeForModels(entry) }))
        : sorted.map(tagAsker),
    };
  }

  async function find(
    { text, mode, isForTime, options: { max } }: SearchRequest,
    wanted: SearchOptions,
    onWordsOnly: () => void,
  ): Promise<StoredEntry[]> {
    if (isForTime) return findTalkOfTime(memoryManager, { ...wanted, max });
    if (mode === 'substring') return memoryManager.substringSearch(text, wanted);
    const { found, isByWords } = await findMemories(memoryManager, text, wanted);
    if (isByWords) onWordsOnly();
    return found;
  }

  /** Memories are worth showing also when another source fails. */
  async function orNothing<T>(results: Promise<T[]>): Promise<T[]> {
    return results.catch(() => {
      debugLog('[Memory] a source of the memory search failed');
      return [];
    });
  }

  async function withNeighborCounts(results: MemoryEntry[]): Promise<MemorySearchAnswer['results']> {
    try {
      const neighbors = await memoryManager.getRelationshipsMap();
      return results.map((entry) => ({
        ...entry,
        neighborCount: neighbors.get(entry.id ?? '')?.length ?? 0,
      }));
    } catch {
      return results;
    }
  }

  return router;
}

type SearchRequest = ReturnType<typeof readRequest>;

function readRequest(query: JsonRecord) {
  const tags = textOf(query.tags)
    .split(',')
    .map((tag) => tag.trim())
    .filter(Boolean);
  const tagMode = textOf(query.tag_mode);
  const filters: SearchOptions = {
    type: textOf(query.type) || undefined,
    tags: tags.length > 0 ? tags : undefined,
    projectId: textOf(query.projectId) || undefined,
    timestamp_before: readNumber(query.timestamp_before),
    timestamp_after: readNumber(query.timestamp_after),
    tagMode: tagMode ? (tagMode === 'all' ? 'all' : 'any') : undefined,
  };
  const text = textOf(query.q);
  const isForEverything = query.everything === 'true';
  const isForModels = isOutside() || query.forModels === 'true';
  return {
    text,
    /** Those that tell what is looked for. */
    words: readQueryWords(text),
    /** Also for what the user has approved of themselves, and put on their timeline. */
    isForEverything,
    /** Programs outside hand on to models what they find, and so does the canvas at times. */
    isForModels,
    /** A model that leaves out the text asks what was talked about between two dates. */
    isForTime: isForModels && !text.trim() && Boolean(filters.timestamp_after ?? filters.timestamp_before),
    mode: textOf(query.mode) || 'hybrid',
    filters,
    options: {
      ...filters,
      byDateOfEvent: isForModels || undefined,
      max: Math.max(0, readNumber(query.max) ?? 10),
      collapse: query.collapse !== '0' && query.raw !== '1',
      withEarlierPortraits: isForEverything && !isForModels,
    },
    profileId: query.includeNotebooks === 'false' ? '' : textOf(query.profileId),
  };
}
