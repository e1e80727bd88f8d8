/*
 * Lists the pages of a book as a folding list in which at most one is open. The open page is held
 * as an id, so opening another closes the one before, and clicking the open one sets null and
 * closes them all. A closed page shows a line of preview in place of its reflection.
 */
import { ChevronDown, ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { EmptyState } from '#lib/ui/states.js';
import { toPreview } from '#shared/markdown/plain-text.js';
import type { ListedPage } from '#shared/notebook/book-club.js';
import { textOf } from '#shared/values/unknown-values.js';
import { linesOf } from './book-texts.js';
import { PageReflection } from './page-reflection.js';

/** What Lumora thought of each page, the last one first. */
export function Journal({ bookId, pages }: { bookId: string; pages: ListedPage[] }) {
  // Sorts a copy, as the array belongs to the caller. A page without a number counts as 0 and goes
  // to the end.
  const newestFirst = pages.toSorted((a, b) => (b.seq ?? 0) - (a.seq ?? 0));
  // The newest page is open at first. This start value counts only for the first render, so pages
  // arriving later leave the choice as it is.
  const [openId, setOpenId] = useState(newestFirst[0]?.id ?? null);
  if (pages.length === 0) return <EmptyState title="No pages captured yet." />;
  return (
    <ul aria-label="Pages" className="flex flex-col gap-2">
      {newestFirst.map((page) => {
        const isOpen = page.id === openId;
        const Arrow = isOpen ? ChevronDown : ChevronRight;
        // Facts come first here, and the interpretation steps in only when there is no factual
        // line.
        const preview = linesOf(page.reflection?.factual)[0] ?? textOf(page.reflection?.interpretation);
        return (
          <li key={page.id} className="rounded-lg border border-line bg-panel">
            <button
              type="button"
              aria-expanded={isOpen}
              onClick={() => setOpenId(isOpen ? null : page.id)}
              className="flex w-full items-center gap-3 rounded-lg px-4 py-3 text-left hover:bg-raised"
            >
              <span className="shrink-0 font-medium">Page {page.seq}</span>
              <span className="min-w-0 flex-1 truncate text-ink-faint text-sm">
                {!isOpen && toPreview(preview)}
              </span>
              <Arrow aria-hidden className="size-4 shrink-0 text-ink-faint" />
            </button>
            {isOpen && page.reflection && <PageReflection bookId={bookId} page={page} />}
          </li>
        );
      })}
    </ul>
  );
}
