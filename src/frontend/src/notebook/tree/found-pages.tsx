import { memo } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { ItemList } from '#lib/ui/list/item-list.js';
import { EmptyState } from '#lib/ui/states.js';
import { markWords } from '#lib/words/mark-words.js';
import type { NotebookPage } from '#shared/notebook/notebook.js';
import { namesOf, withoutFolder } from '../locations.js';
import { NOTEBOOK } from '../notebook-requests.js';
import { findPassage } from './found-passage.js';

export const FOUND_PAGES_ID = 'found-notebook-pages';

const MAX_FOUND = 100;
/** Half of the pages would pass for all of them. */
const PATIENCE_MS = 60_000;

type FoundPagesProps = {
  profileId: string;
  query: string;
  openId: string | null;
  onOpen: (pageId: string) => void;
};

/** The pages that hold what the user looks for: first those with it in their title. */
export function FoundPages({ profileId, query, openId, onOpen }: FoundPagesProps) {
  const parameters = new URLSearchParams({
    profileId,
    q: query,
    limit: String(MAX_FOUND),
    timeBudgetMs: String(PATIENCE_MS),
    withoutJournal: '1',
  });
  const { data, error, reload } = useAnswer<NotebookPage[]>(`${NOTEBOOK}/pages/search?${parameters}`);
  return (
    <ItemList
      label="Pages found"
      id={FOUND_PAGES_ID}
      query={query}
      items={data}
      itemKey={({ id }) => id}
      row={({ title, breadcrumb, content }) => {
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
  );
}

/** The list draws its rows anew while it scrolls, and a page may be long to read. */
const FoundPassage = memo(function FoundPassage({ content, query }: { content: string; query: string }) {
  const { text, wanted } = findPassage(content, query);
  return text && <span className="line-clamp-2 text-ink-soft">{markWords(text, wanted)}</span>;
});
