/*
 * Searches the notebook on the server and lists the answer a hundred pages at a time. The number
 * of the shown page decides the request's path, and a new path brings a new answer for the list.
 * The total comes from the last answer and feeds both the count above the list and the pager below
 * it. Each row shows the title, the folders around the page and the passage that matched.
 */
import { memo, useState } from 'react';
import { useAnswer, useLastAnswer } from '#lib/server/use-answer.js';
import { ItemList } from '#lib/ui/list/item-list.js';
import { Pager } from '#lib/ui/pager.js';
import { EmptyState } from '#lib/ui/states.js';
import { markWords } from '#lib/words/mark-words.js';
import type { FoundNotebookPages } from '#shared/notebook/notebook.js';
import { namesOf, withoutFolder } from '../locations.js';
import { NOTEBOOK } from '../notebook-requests.js';
import { findPassage } from './found-passage.js';

/**
 * The search field above the tree names the list by this id, so both must use the same one.
 */
export const FOUND_PAGES_ID = 'found-notebook-pages';

const PAGE_SIZE = 100;
/** Half of the pages would pass for all of them. */
const PATIENCE_MS = 60_000;

type FoundPagesProps = {
  profileId: string;
  query: string;
  /**
   * The page that is open beside the list, marked there if it was found; null when there is none.
   */
  openId: string | null;
  onOpen: (pageId: string) => void;
};

/** The pages that hold what the user looks for: first those with it in their title. Give it the query as its key. */
export function FoundPages({ profileId, query, openId, onOpen }: FoundPagesProps) {
  // Counts from 1. A new query as the key mounts the component afresh, so a search cannot begin on
  // a later page of the one before.
  const [shownPage, setShownPage] = useState(1);
  // The offset counts pages of the notebook, not of the list: the third page of the list asks for
  // 100 from offset 200.
  const parameters = new URLSearchParams({
    profileId,
    q: query,
    counted: '1',
    limit: String(PAGE_SIZE),
    offset: String((shownPage - 1) * PAGE_SIZE),
    timeBudgetMs: String(PATIENCE_MS),
    withoutJournal: '1',
  });
  const path = `${NOTEBOOK}/pages/search?${parameters}`;
  const { data, error, reload } = useAnswer<FoundNotebookPages>(path);
  const total = useLastAnswer(data)?.total ?? 0;
  return (
    <>
      {total > PAGE_SIZE && (
        <p role="status" className="px-3 py-1.5 text-ink-faint text-xs">
          {total.toLocaleString()} pages
        </p>
      )}
      <ItemList
        label="Pages found"
        id={FOUND_PAGES_ID}
        query={String(shownPage)}
        items={data?.pages ?? null}
        itemKey={({ id }) => id}
        row={({ title, breadcrumb, content }) => {
          // The names serve twice: the title is shortened by them, and the line below it shows
          // them as a path.
          const names = namesOf(breadcrumb);
          return {
            title: withoutFolder(title, names),
            detail: (
              <>
                <span className="block truncate">{names.join(' / ')}</span>
                <FoundPassage content={content} query={query} />
              </>
            ),
          };
        }}
        openKey={openId}
        onOpen={({ id }) => onOpen(id)}
        error={error}
        onRetry={reload}
        empty={<EmptyState title={`No page holds “${query}”`} />}
      />
      <div className="border-line border-t py-1 empty:hidden">
        <Pager
          label="the pages found"
          page={shownPage}
          pageCount={Math.ceil(total / PAGE_SIZE)}
          onChange={setShownPage}
        />
      </div>
    </>
  );
}

/** The list draws its rows anew while it scrolls, and a page may be long to read. */
const FoundPassage = memo(function FoundPassage({ content, query }: { content: string; query: string }) {
  // The text is empty when the words are not found in the content, for instance when only the
  // title has them, and then no passage is drawn.
  const { text, wanted } = findPassage(content, query);
  return text && <span className="line-clamp-2 text-ink-soft">{markWords(text, wanted)}</span>;
});
