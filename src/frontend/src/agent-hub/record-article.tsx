/*
 * Lays out one record for reading: the title with its facts and actions above, and the content
 * below. The facts line is left out when there are none. Long titles break within their column,
 * while the actions keep their width.
 */
import type { ReactNode } from 'react';
import { type RowAction, RowActions } from '#lib/ui/list/row-actions.js';

type RecordArticleProps = {
  title: string;
  /** Who wrote it, and when. */
  facts?: ReactNode;
  actions: RowAction[];
  children: ReactNode;
};

/** A record as it is read. */
export function RecordArticle({ title, facts, actions, children }: RecordArticleProps) {
  return (
    <article className="max-w-3xl px-6 py-5">
      <header className="mb-4 flex items-start gap-4">
        <div className="min-w-0 flex-1">
          <h2 className="break-words font-semibold text-lg">{title}</h2>
          {facts && <p className="mt-0.5 text-ink-faint text-sm">{facts}</p>}
        </div>
        <div className="flex shrink-0">
          <RowActions actions={actions} />
        </div>
      </header>
      {children}
    </article>
  );
}
