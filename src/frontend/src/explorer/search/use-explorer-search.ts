import { useEffect, useRef, useState } from 'react';
import { getJson } from '#lib/server/api.js';
import { explainFailure } from '#lib/server/explain-failure.js';
import { useSettled } from '#lib/work/use-settled.js';
import type { MemoryRecord, MemorySearchAnswer } from '#shared/memory/memory-search.js';
import type { ActiveProfile } from '#shared/profile/user-profile.js';
import { FIRST_RESULTS, useKeptSearch } from './kept-search.js';
import { joinPatterns, readQueryPatterns } from './query-words.js';
import { pickResults } from './rank-results.js';

/** Who wants more than the best gets so many times as many. */
const MORE = 5;
/** Shorter ones are looked for with the Enter key. */
const SHORTEST_QUERY = 3;

export type ExplorerSearch = ReturnType<typeof useExplorerSearch>;

/** The search through all memories, notebook pages, documents, keystones and the timeline. */
export function useExplorerSearch() {
  const { query, isRaw, max } = useKeptSearch();
  /** What was searched for last; null outside of search mode. */
  const [searched, setSearched] = useState(query.trim() ? query : null);
  const [results, setResults] = useState<MemoryRecord[]>([]);
  /** Finds all that was looked for, to mark it. */
  const [wanted, setWanted] = useState<RegExp | null>(null);
  /** Nothing was looked for by its meaning. */
  const [isByWords, setIsByWords] = useState(false);
  /** How many memories hold the words. */
  const [total, setTotal] = useState(0);
  const [isBusy, setIsBusy] = useState(searched !== null);
  const [error, setError] = useState<string | null>(null);
  /** What was found may have been deleted or brought back so many times. */
  const [changeCount, setChangeCount] = useState(0);
  const latest = useRef<AbortController | null>(null);

  async function runExplorerSearch(text: string, raw = isRaw): Promise<void> {
    latest.current?.abort();
    const search = new AbortController();
    latest.current = search;
    // While the user types on, what was found stays in sight.
    if (!text.trim()) setResults([]);
    setError(null);
    if (text !== searched) useKeptSearch.setState({ kind: '', source: '', page: 1, max: FIRST_RESULTS });
    setSearched(text.trim() ? text : null);
    setIsBusy(text.trim() !== '');
    if (!text.trim()) return;
    try {
      const found = await findMemories(text, raw, search.signal);
      if (!search.signal.aborted) {
        setResults(pickResults(found.memories, text, found));
        setWanted(joinPatterns(readQueryPatterns(text, found.stems)));
        setIsByWords(found.isByWords);
        setTotal(found.total);
      }
    } catch (failure) {
      if (!search.signal.aborted) {
        setResults([]);
        setTotal(0);
        setError(explainFailure(failure, 'Search failed: {status}'));
      }
    }
    if (!search.signal.aborted) setIsBusy(false);
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: what was left is looked for once, when the screen comes back
  useEffect(() => {
    if (searched) void runExplorerSearch(searched);
    return () => latest.current?.abort();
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
    total,
    /** Shows more results; missing where all of them are there. */
    findMore:
      total > max
        ? () => {
            useKeptSearch.setState({ max: MORE * max });
            void runExplorerSearch(searched ?? '');
          }
        : undefined,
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
    max: String(useKeptSearch.getState().max),
    meta: '1',
    mode: 'hybrid',
    includeNotebooks: 'true',
    everything: 'true',
    ...(raw && { raw: '1' }),
    ...(profile?.id && { profileId: profile.id }),
  });
  const path = `/api/memory-search?${parameters}`;
  const { results, appliedFilters, words, total = 0 } = await getJson<MemorySearchAnswer>(path, { signal });
  return { memories: results, stems: words, isByWords: appliedFilters.mode === 'substring', total };
}
