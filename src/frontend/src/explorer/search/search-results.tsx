import { useRef } from 'react';
import type { MemoryRecord } from '../../../../shared/memory-search.js';
import { Pager } from '../../lib/ui/pager.js';
import { EmptyState, ErrorState, LoadingState } from '../../lib/ui/states.js';
import { SearchResultCard } from './search-result-card.js';
import type { ExplorerSearch } from './use-explorer-search.js';

const PAGE_SIZE = 25;

type SearchResultsProps = {
  search: ExplorerSearch;
  page: number;
  onPage: (page: number) => void;
  selected: MemoryRecord | null;
  onSelect: (record: MemoryRecord) => void;
};

export function SearchResults({ search, page, onPage, selected, onSelect }: SearchResultsProps) {
  const { results, isBusy, error, searched, runExplorerSearch } = search;
  const list = useRef<HTMLDivElement>(null);
  if (isBusy) return <LoadingState label="Searching…" />;
  if (error)
    return (
      <ErrorState
        title="The search did not work"
        message={error}
        onRetry={() => runExplorerSearch(searched ?? '')}
      />
    );
  if (results.length === 0) {
    return (
      <EmptyState
        title="Nothing found"
        hint="Try other words, or fewer of them. Names and places work well."
      />
    );
  }
  const first = (page - 1) * PAGE_SIZE;
  return (
    <>
      <p role="status" className="border-line border-b px-3 py-1.5 text-ink-faint text-xs">
        {results.length === 1 ? '1 result' : `${results.length} results`}
      </p>
      <div ref={list} className="min-h-0 flex-1 overflow-y-auto">
        <ul aria-label="Search results">
          {results.slice(first, first + PAGE_SIZE).map((record, index) => (
            <SearchResultCard
              key={record.id ?? first + index}
              record={record}
              isSelected={record === selected || (record.id !== undefined && record.id === selected?.id)}
              query={searched ?? ''}
              onSelect={onSelect}
            />
          ))}
        </ul>
      </div>
      <div className="border-line border-t py-1 empty:hidden">
        <Pager
          label="search results"
          page={page}
          pageCount={Math.ceil(results.length / PAGE_SIZE)}
          onChange={(next) => {
            onPage(next);
            list.current?.scrollTo(0, 0);
          }}
        />
      </div>
    </>
  );
}
