import { useEffect, useRef, useState } from 'react';
import { getJson } from '#lib/server/api.js';
import { explainFailure } from '#lib/server/explain-failure.js';
import { attempt } from '#lib/server/use-attempts.js';
import { getWindowProfile } from '#lib/window/window-profile.js';
import { useSettled } from '#lib/work/use-settled.js';
import type {
  FurtherRequest,
  FurtherResults,
  MemoryRecord,
  MemorySearchAnswer,
} from '#shared/memory/memory-search.js';
import type { ActiveProfile } from '#shared/profile/user-profile.js';
import { type Narrowed, useKeptSearch } from './kept-search.js';
import { joinPatterns, readQueryPatterns } from './query-words.js';
import { pickResults } from './rank-results.js';

/** How many results are asked for at a time. */
const MAX_RESULTS = 200;
/** Shorter ones are looked for with the Enter key. */
const SHORTEST_QUERY = 3;

export type ExplorerSearch = ReturnType<typeof useExplorerSearch>;

/** The search through all memories, notebook pages, documents, keystones and the timeline. */
export function useExplorerSearch() {
  const { query, isRaw } = useKeptSearch();
  /** What was searched for last; null outside of search mode. */
  const [searched, setSearched] = useState(query.trim() ? query : null);
  const [results, setResults] = useState<MemoryRecord[]>([]);
  /** Finds all that was looked for, to mark it. */
  const [wanted, setWanted] = useState<RegExp | null>(null);
  /** Nothing was looked for by its meaning. */
  const [isByWords, setIsByWords] = useState(false);
  /** How much more holds the words; missing until it is counted. */
  const [left, setLeft] = useState<FurtherResults['left']>();
  const [isFindingMore, setIsFindingMore] = useState(false);
  const [isBusy, setIsBusy] = useState(searched !== null);
  const [error, setError] = useState<string | null>(null);
  /** What was found may have been deleted or brought back so many times. */
  const [changeCount, setChangeCount] = useState(0);
  const latest = useRef<AbortController | null>(null);
  const latestLook = useRef<AbortController | null>(null);
  const stop = () => {
    latest.current?.abort();
    latestLook.current?.abort();
  };

  async function runExplorerSearch(text: string, raw = isRaw): Promise<void> {
    stop();
    const search = new AbortController();
    latest.current = search;
    // While the user types on, what was found stays in sight.
    if (!text.trim()) setResults([]);
    setError(null);
    if (text !== searched) useKeptSearch.setState({ kind: '', source: '', page: 1, further: [] });
    setSearched(text.trim() ? text : null);
    setIsBusy(text.trim() !== '');
    if (!text.trim()) return;
    try {
      const found = await findMemories(text, raw, search.signal);
      const shown = pickResults(found.memories, text, found);
      for (const narrowed of useKeptSearch.getState().further) {
        shown.push(...(await findFurther(shown, text, search.signal, narrowed)).results);
      }
      if (search.signal.aborted) return;
      setResults(shown);
      setLeft(undefined);
      setWanted(joinPatterns(readQueryPatterns(text, found.stems)));
      setIsByWords(found.isByWords);
      setIsBusy(false);
      const { order, kind, source, further } = useKeptSearch.getState();
      // The newest need not be among the best.
      const isNewestWanted = order === 'newest' && further.length === 0;
      void lookFurther(shown, text, isNewestWanted ? { kind, source } : undefined);
    } catch (failure) {
      if (search.signal.aborted) return;
      setResults([]);
      setError(explainFailure(failure, 'Search failed: {status}'));
      setIsBusy(false);
    }
  }

  /** Counts what else there is, and adds the next of it that is wanted. */
  async function lookFurther(shown: readonly MemoryRecord[], text: string, next?: Narrowed): Promise<void> {
    latestLook.current?.abort();
    const look = new AbortController();
    latestLook.current = look;
    setIsFindingMore(next !== undefined);
    await attempt('What else was found could not be listed', async () => {
      const found = await findFurther(shown, text, look.signal, next);
      if (look.signal.aborted) return;
      setLeft(found.left);
      if (!next) return;
      setResults([...shown, ...found.results]);
      useKeptSearch.setState(({ further }) => ({ further: [...further, next] }));
    });
    if (latestLook.current === look) setIsFindingMore(false);
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: what was left is looked for once, when the screen comes back
  useEffect(() => {
    if (searched) void runExplorerSearch(searched);
    return stop;
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: by then, the user may look for something else
  useEffect(() => {
    if (changeCount > 0 && searched) void runExplorerSearch(searched);
  }, [changeCount]);

  const settled = useSettled(query);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each text is looked for once, when the user pauses
  useEffect(() => {
    if (settled.trim().length >= SHORTEST_QUERY && settled === query && settled !== searched)
      void runExplorerSearch(settled);
  }, [settled]);

  return {
    query,
    searched,
    isRaw,
    results,
    wanted,
    isByWords,
    left,
    /** Adds the next results of a kind and source. */
    findMore: ({ kind, source }: Narrowed) => lookFurther(results, searched ?? '', { kind, source }),
    isFindingMore,
    isBusy,
    error,
    setQuery: (text: string) => {
      useKeptSearch.setState({ query: text });
      if (!text.trim()) void runExplorerSearch('');
    },
    setIsRaw: (raw: boolean) => {
      useKeptSearch.setState({ isRaw: raw });
      if (searched) void runExplorerSearch(searched, raw);
    },
    runExplorerSearch,
    /** After something was deleted or brought back. */
    repeat: () => setChangeCount((count) => count + 1),
    leave: () => {
      useKeptSearch.setState({ query: '' });
      void runExplorerSearch('');
    },
  };
}

async function findMemories(text: string, raw: boolean, signal: AbortSignal) {
  // Without it the notebook is left out of the search, and the rest is still found.
  const profile = await getJson<ActiveProfile | null>('/api/active-profile', {
    cache: 'no-store',
    signal,
  }).catch(() => null);
  const parameters = new URLSearchParams({
    q: text,
    max: String(MAX_RESULTS),
    meta: '1',
    mode: 'hybrid',
    includeNotebooks: 'true',
    everything: 'true',
    ...(raw && { raw: '1' }),
    ...(profile?.id && { profileId: profile.id }),
  });
  const path = `/api/memory-search?${parameters}`;
  const { results, appliedFilters, words } = await getJson<MemorySearchAnswer>(path, { signal });
  return { memories: results, stems: words, isByWords: appliedFilters.mode === 'substring' };
}

/** What else holds the words, beside what is shown; only counted unless something is asked for. */
function findFurther(
  shown: readonly MemoryRecord[],
  text: string,
  signal: AbortSignal,
  narrowed?: Narrowed,
): Promise<FurtherResults> {
  const request: FurtherRequest = {
    text,
    isRaw: useKeptSearch.getState().isRaw,
    profileId: getWindowProfile() ?? undefined,
    knownIds: shown.flatMap(({ id }) => id ?? []),
    ...narrowed,
    max: narrowed ? MAX_RESULTS : 0,
  };
  return getJson<FurtherResults>('/api/memory-search/further', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(request),
    signal,
  });
}
