/*
 * Draws one book of the shelf as a single large button. The record gives title, author and page
 * count, while the glance, which may come later or not at all, adds the picture and the latest
 * thought. Without it the card shows an icon and leaves the thought out.
 */
import { BookOpen } from 'lucide-react';
import { countOf } from '#lib/words/count-of.js';
import { toPreview } from '#shared/markdown/plain-text.js';
import type { BookGlance, BookRecord } from '#shared/notebook/book-club.js';
import { textOf } from '#shared/values/unknown-values.js';
import { isRecognized, linesOf, pageImageUrl } from './book-texts.js';

type BookCardProps = {
  book: BookRecord;
  /** Missing until it is known. */
  glance?: BookGlance;
  onOpen: () => void;
};

/** A book on the shelf: its latest picture, and what Lumora thought last. */
export function BookCard({ book, glance = {}, onOpen }: BookCardProps) {
  const { id, title, author, pagesRead, status } = book;
  const { latest, pictured } = glance;
  // Zero stands for no known photo and is never above the page count, so the note stays away. With
  // 2 pages read and the latest photo at page 40, the card adds "latest photo: page 40".
  const lastPage = latest?.seq ?? 0;
  const reflection = latest?.reflection;
  // An empty interpretation falls through to the first factual line. If that is missing too, the
  // paragraph is left out.
  const thought = textOf(reflection?.interpretation) || linesOf(reflection?.factual)[0];
  // The parts inside are spans, as HTML allows no block elements within a button.
  return (
    <button
      type="button"
      onClick={onOpen}
      className="flex h-full w-full overflow-hidden rounded-lg border border-line bg-panel text-left hover:border-line-strong"
    >
      <span className="grid min-h-52 w-36 shrink-0 place-items-center self-stretch bg-raised text-ink-faint">
        {pictured ? (
          <img src={pageImageUrl(id, pictured)} alt="" loading="lazy" className="size-full object-cover" />
        ) : (
          <BookOpen aria-hidden className="size-8" />
        )}
      </span>
      <span className="flex min-w-0 flex-1 flex-col p-5">
        <span className="font-semibold text-lg">{title}</span>
        <span className="text-ink-soft">{author}</span>
        {thought && <span className="mt-3 line-clamp-4 text-ink-soft text-sm">{toPreview(thought)}</span>}
        <span className="mt-auto pt-3 text-ink-faint text-sm">
          <span title="As many pages as you have photographed with your phone">
            {countOf(pagesRead, 'page')} read
          </span>{' '}
          · {status}
          {/* Hardly anybody photographs every page: the count alone would belittle what was read. */}
          {lastPage > pagesRead && ` · latest photo: page ${lastPage}`}
          {isRecognized(book) && <span className="text-sun"> · recognized</span>}
        </span>
      </span>
    </button>
  );
}
