import { useMemo } from 'react';
import type { FurtherResults, MemoryRecord } from '#shared/memory/memory-search.js';
import { newestFirst } from '../records/time-of-record.js';
import { useKeptSearch } from './kept-search.js';
import { narrowResults } from './narrow-results.js';

type ListedSearch = { results: readonly MemoryRecord[]; left: FurtherResults['left'] | undefined };

/** The results as they are listed: of what the user has narrowed them to, in the order that they have chosen. */
export function useListedResults({ results, left }: ListedSearch) {
  const { order, kind, source } = useKeptSearch();
  const narrowed = useMemo(
    () => narrowResults(results, { kind, source }, left),
    [results, kind, source, left],
  );
  const { shown } = narrowed;
  const sorted = useMemo(() => (order === 'best' ? shown : newestFirst(shown)), [shown, order]);
  return { narrowed, sorted };
}
