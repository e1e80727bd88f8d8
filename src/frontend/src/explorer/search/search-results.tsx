/*
 * Shows the outcome of one explorer search: a loading, error or empty state where one applies,
 * otherwise filters, one page of cards and a pager. The records and the count of what is left come
 * in with `search`, while kind, source, order and page live in the kept search. Choices made here
 * are written there and come back with the next render. Narrowing can also fetch further records,
 * which `findMore` appends to the same results.
 */
import { useRef } from 'react';
import { Button } from '#lib/ui/button.js';
import { Checkbox } from '#lib/ui/checkbox.js';
import { Choice } from '#lib/ui/choice.js';
import { Pager } from '#lib/ui/pager.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { countOf } from '#lib/words/count-of.js';
import type { MemoryRecord } from '#shared/memory/memory-search.js';
import { type Narrowed, useKeptSearch } from './kept-search.js';
import { narrowResults } from './narrow-results.js';
import { KindFilter, SourceFilter } from './result-filters.js';
import { RESULT_KEYS, RESULT_LIST } from './result-keys.js';
import { SearchResultCard } from './search-result-card.js';
import type { ExplorerSearch } from './use-explorer-search.js';
import { useListedResults } from './use-listed-results.js';
import { WordsOnlyNotice } from './words-only-notice.js';

/**
 * Pages are cut here, out of records that are already loaded: 200 of them make eight pages, and
 * turning a page asks the server for nothing.
 */
const PAGE_SIZE = 25;

type SearchResultsProps = {
  search: ExplorerSearch;
  /**
   * Matched to a card by identity or by id, so the mark survives a repeated search that brings new
   * objects; a record without an id loses it then.
   */
  selected: MemoryRecord | null;
  onSelect: (record: MemoryRecord) => void;
};

export function SearchResults({ search, selected, onSelect }: SearchResultsProps) {
  const { results, left, isBusy, error, searched, runExplorerSearch, isRaw, isByWords, findMore } = search;
  const { order, page: wantedPage } = useKeptSearch();
  const { narrowed, sorted } = useListedResults(search);
  const { shown, leftCount } = narrowed;
  const list = useRef<HTMLDivElement>(null);
  // Only while there is nothing to show: results of the search before stay in sight until the new
  // ones replace them.
  if (isBusy && results.length === 0) return <LoadingState label="Searching…" />;
  if (error)
    return (
      <ErrorState
        title="The search did not work"
        message={error}
        onRetry={() => runExplorerSearch(searched ?? '')}
      />
    );
  // Asks for all results, not the narrowed ones. A filter that matches nothing must still draw the
  // filters below, or the user could not undo it.
  if (results.length === 0) {
    return (
      <>
        <EmptyState
          title="Nothing found"
          hint="Try other words, or fewer of them. Names and places work well."
        />
        {isByWords && <WordsOnlyNotice />}
      </>
    );
  }
  // Takes every change of kind, source or order. It narrows the loaded results itself, as `shown`
  // still belongs to the old choice in this render. With 10 of a kind loaded and 40 left, 10 is
  // less than a page, so more are fetched at once; with 30 loaded and the best first, nothing is
  // fetched until the user asks.
  const show = (next: Narrowed, nextOrder = order) => {
    // Back to the first page, since the page that was open belongs to another list.
    useKeptSearch.setState({ kind: next.kind, source: next.source, order: nextOrder, page: 1 });
    const there = narrowResults(results, next, left);
    // The best of all may hold hardly any of this kind, and not the newest.
    const isShort = there.shown.length < PAGE_SIZE || nextOrder === 'newest';
    if (there.leftCount > 0 && isShort) void findMore(next);
  };
  // At least one page, even when the filter leaves nothing, so that `page` cannot become 0 and
  // `first` negative.
  const pageCount = Math.max(1, Math.ceil(shown.length / PAGE_SIZE));
  // The kept page can lie beyond the end when the list has become shorter. With 60 shown there are
  // 3 pages: a wanted page 5 becomes 3, `first` is 50, and the last 10 are listed.
  const page = Math.min(wantedPage, pageCount);
  const first = (page - 1) * PAGE_SIZE;
  // With `isRaw` on, the box has to stay even if no memo is among the results, or it could not be
  // unticked.
  const hasMemos = isRaw || results.some(({ type }) => type.endsWith('memo'));
  return (
    <>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1 border-line border-b px-3 py-2 text-ink-faint text-xs">
        <p role="status" className="mr-auto">
          {isBusy && 'Searching…'}
          {!isBusy && leftCount > 0 && `${shown.length.toLocaleString()} of `}
          {!isBusy && countOf(shown.length + leftCount, 'result')}
        </p>
        <SourceFilter {...narrowed} onNarrow={show} />
        <Choice
          label="Order"
          isLabelHidden
          value={order}
          onChange={(next) => show(narrowed, next)}
          options={[
            { value: 'best', label: 'Best first' },
            { value: 'newest', label: 'Newest first' },
          ]}
        />
      </div>
      <KindFilter {...narrowed} onNarrow={show} />
      <div ref={list} className="fades-below min-h-0 flex-1 overflow-y-auto">
        <ul aria-label="Search results" id={RESULT_LIST} tabIndex={-1} {...RESULT_KEYS}>
          {sorted.slice(first, first + PAGE_SIZE).map((record, index) => (
            <SearchResultCard
              key={record.id ?? first + index}
              record={record}
              isSelected={record === selected || (record.id !== undefined && record.id === selected?.id)}
              words={searched ?? ''}
              wanted={search.wanted}
              onSelect={onSelect}
            />
          ))}
        </ul>
        {hasMemos && (
          <Checkbox
            label="Also show what memos sum up"
            isChecked={isRaw}
            onChange={search.setIsRaw}
            className="px-3 py-3"
          />
        )}
        {leftCount > 0 && page === pageCount && (
          <Button
            look="quiet"
            size="small"
            className="m-2"
            isBusy={search.isFindingMore}
            disabled={isBusy}
            onClick={() => findMore(narrowed)}
          >
            Find more
          </Button>
        )}
        {isByWords && <WordsOnlyNotice />}
      </div>
      <div className="border-line border-t py-1 empty:hidden">
        <Pager
          label="search results"
          page={page}
          pageCount={pageCount}
          onChange={(next) => {
            useKeptSearch.setState({ page: next });
            // The scrolling element outlives the change of page and would otherwise keep its
            // offset, opening the next page somewhere in the middle.
            list.current?.scrollTo(0, 0);
          }}
        />
      </div>
    </>
  );
}
