import { useRef, useState } from 'react';
import type { MemoryRecord, MemorySearchAnswer } from '../../../../shared/memory-search.js';
import type { ActiveProfile } from '../../../../shared/user-profile.js';
import { getJson } from '../../lib/api.js';
import { explainFailure } from '../../lib/explain-failure.js';
import { rankResults } from './rank-results.js';

const MAX_RESULTS = 200;

export type ExplorerSearch = ReturnType<typeof useExplorerSearch>;

/** The search through all memories, notebook pages and documents. */
export function useExplorerSearch() {
  const [query, setQuery] = useState('');
  /** What was searched for last; null outside of search mode. */
  const [searched, setSearched] = useState<string | null>(null);
  const [isRaw, setIsRaw] = useState(false);
  const [results, setResults] = useState<MemoryRecord[]>([]);
  /** Nothing was looked for by its meaning. */
  const [isByWords, setIsByWords] = useState(false);
  const [isBusy, setIsBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const latest = useRef<AbortController | null>(null);

  async function runExplorerSearch(text: string, raw = isRaw): Promise<void> {
    latest.current?.abort();
    const search = new AbortController();
    latest.current = search;
    setResults([]);
    setIsByWords(false);
    setError(null);
    setSearched(text.trim() ? text : null);
    setIsBusy(text.trim() !== '');
    if (!text.trim()) return;
    try {
      const found = await findMemories(text, raw, search.signal);
      if (!search.signal.aborted) {
        setResults(rankResults(found.memories, text));
        setIsByWords(found.isByWords);
      }
    } catch (failure) {
      if (!search.signal.aborted) setError(explainFailure(failure, 'Search failed: {status}'));
    }
    if (!search.signal.aborted) setIsBusy(false);
  }

  return {
    query,
    searched,
    isRaw,
    results,
    isByWords,
    isBusy,
    error,
    setQuery: (text: string) => {
      setQuery(text);
      if (!text.trim()) void runExplorerSearch('');
    },
    setIsRaw: (raw: boolean) => {
      setIsRaw(raw);
      if (searched) void runExplorerSearch(searched, raw);
    },
    runExplorerSearch,
    /** After something was deleted. */
    repeat: () => void (searched && runExplorerSearch(searched)),
    leave: () => {
      setQuery('');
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
    ...(raw && { raw: '1' }),
    ...(profile?.id && { profileId: profile.id }),
  });
  const path = `/api/memory-search?${parameters}`;
  const { results, appliedFilters } = await getJson<MemorySearchAnswer>(path, { signal });
  return { memories: results, isByWords: appliedFilters.mode === 'substring' };
}
