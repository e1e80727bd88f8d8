import { useMemo, useState } from 'react';
import type { Memo } from '../../../../shared/memos.js';
import { Badge } from '../../lib/ui/badge.js';
import { ItemList } from '../../lib/ui/list/item-list.js';
import { Pager } from '../../lib/ui/pager.js';
import { SearchField } from '../../lib/ui/search-field.js';
import { EmptyState } from '../../lib/ui/states.js';
import { describeMemo } from './describe-memo.js';
import { useMemoProjects } from './use-memo-projects.js';

const PAGE_SIZE = 50;
const LIST_ID = 'memo-list';

type MemoListPanelProps = {
  /** Null until they are loaded. */
  memos: Memo[] | null;
  openMemo: Memo | null;
  onOpen: (memo: Memo) => void;
};

export function MemoListPanel({ memos, openMemo, onOpen }: MemoListPanelProps) {
  const [query, setQuery] = useState('');
  const [wantedPage, setWantedPage] = useState(1);
  const wanted = query.trim().toLowerCase();
  const projectsOf = useMemoProjects();
  const matching = useMemo(
    () =>
      memos?.filter(({ content, tags = [] }) =>
        [content, ...tags].some((text) => text.toLowerCase().includes(wanted)),
      ) ?? null,
    [memos, wanted],
  );
  const pageCount = Math.max(1, Math.ceil((matching?.length ?? 0) / PAGE_SIZE));
  const page = Math.min(wantedPage, pageCount);
  const shown = useMemo(
    () => matching?.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE) ?? null,
    [matching, page],
  );
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <div className="border-line border-b p-3">
        <SearchField label="Search memos" value={query} onChange={setQuery} resultsId={LIST_ID} isSmall />
      </div>
      <ItemList
        label="Memos"
        id={LIST_ID}
        query={`${wanted}|${page}`}
        items={shown}
        itemKey={keyOf}
        row={(memo) => {
          const { title, day } = describeMemo(memo);
          const projects = projectsOf(memo);
          return { title, detail: projects && <Badge>{projects}</Badge>, meta: day };
        }}
        openKey={openMemo && keyOf(openMemo)}
        onOpen={onOpen}
        empty={<EmptyState title={`No memo tells of “${query.trim()}”`} />}
      />
      <div className="border-line border-t py-1 empty:hidden">
        <Pager label="memos" page={page} pageCount={pageCount} onChange={setWantedPage} />
      </div>
    </div>
  );
}

const keyOf = ({ id, content }: Memo) => id ?? content;
