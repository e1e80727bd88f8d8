/*
 * Lists the memos that a search has found, fifty to a page, with the search field above and the
 * pager below. The parent owns the query, the memos and the open one; the panel itself holds only
 * the page that was asked for. Each row is made from `describeMemo` and the memo's projects.
 */
import { useMemo, useState } from 'react';
import { ItemList } from '#lib/ui/list/item-list.js';
import { Pager } from '#lib/ui/pager.js';
import { SearchField } from '#lib/ui/search-field.js';
import { EmptyState } from '#lib/ui/states.js';
import type { Memo } from '#shared/memory/memos.js';
import { describeMemo } from './describe-memo.js';
import { GLOBAL, OF_NO_SINGLE_PROJECT, useMemoProjects } from './use-memo-projects.js';

const PAGE_SIZE = 50;
/**
 * Shared by the search field and the list, so that the field can refer to its results.
 */
const LIST_ID = 'memo-list';
/** As much as two lines hold, so that the excerpt goes on where they end. */
const TITLE_LENGTH = 84;

type MemoListPanelProps = {
  /** Those that the search has found; null until they are loaded. */
  memos: readonly Memo[] | null;
  query: string;
  onQuery: (query: string) => void;
  openMemo: Memo | null;
  onOpen: (memo: Memo) => void;
};

export function MemoListPanel({ memos, query, onQuery, openMemo, onOpen }: MemoListPanelProps) {
  const [wantedPage, setWantedPage] = useState(1);
  const projectsOf = useMemoProjects();
  // At least one page, also while the memos are null or when none was found.
  const pageCount = Math.max(1, Math.ceil((memos?.length ?? 0) / PAGE_SIZE));
  // A search can shrink the list below the wanted page. With 120 memos and page 3 wanted, a search
  // that leaves 10 shows page 1; once it is cleared, page 3 is back, because `wantedPage` was not
  // changed.
  const page = Math.min(wantedPage, pageCount);
  // Page 2 takes the entries 50 to 99. Null stays null, so that loading is not mistaken for an
  // empty result.
  const shown = useMemo(() => memos?.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE) ?? null, [memos, page]);
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <div className="border-line border-b p-3">
        <SearchField label="Search memos" value={query} onChange={onQuery} resultsId={LIST_ID} isSmall />
      </div>
      <ItemList
        label="Memos"
        id={LIST_ID}
        query={`${query.trim()}|${page}`}
        items={shown}
        itemKey={memoKey}
        row={(memo) => {
          const { title, excerpt, day } = describeMemo(memo, TITLE_LENGTH);
          const projects = projectsOf(memo);
          return {
            title,
            hasLongTitle: true,
            detail: (
              <>
                <span className="line-clamp-2">{excerpt}</span>
                <span className="mt-1 flex items-center gap-2">
                  <span
                    title={projects === GLOBAL ? OF_NO_SINGLE_PROJECT : projects}
                    className="min-w-0 truncate"
                  >
                    {projects}
                  </span>
                  <span className="ml-auto shrink-0 tabular-nums">{day}</span>
                </span>
              </>
            ),
          };
        }}
        openKey={openMemo && memoKey(openMemo)}
        onOpen={onOpen}
        empty={<EmptyState title={`No memo tells of “${query.trim()}”`} />}
      />
      <div className="border-line border-t py-1 empty:hidden">
        <Pager label="memos" page={page} pageCount={pageCount} onChange={setWantedPage} />
      </div>
    </div>
  );
}

/**
 * A memo without an id is known by its text, so its key changes when it is edited.
 */
export const memoKey = ({ id, content }: Memo) => id ?? content;
