import { ChevronLeft, ChevronRight } from 'lucide-react';
import { useEffect } from 'react';
import { IconButton } from './button.js';

type PagerProps = {
  /** What is paged, as in "Search results". */
  label: string;
  /** The page that is shown; the first is 1. */
  page: number;
  pageCount: number;
  onChange: (page: number) => void;
};

/** For lists that the server hands out in pages. Nothing shows where one page holds all. */
export function Pager({ label, page, pageCount, onChange }: PagerProps) {
  // The last items of the last page may just have been deleted.
  const isGone = pageCount > 0 && page > pageCount;
  useEffect(() => {
    if (isGone) onChange(pageCount);
  });

  if (pageCount <= 1) return null;
  return (
    <nav aria-label={`Pages of ${label}`} className="flex items-center justify-center gap-2">
      <IconButton label="Previous page" size="small" disabled={page <= 1} onClick={() => onChange(page - 1)}>
        <ChevronLeft />
      </IconButton>
      <span role="status" className="text-ink-faint text-xs tabular-nums">
        Page {page.toLocaleString()} of {pageCount.toLocaleString()}
      </span>
      <IconButton
        label="Next page"
        size="small"
        disabled={page >= pageCount}
        onClick={() => onChange(page + 1)}
      >
        <ChevronRight />
      </IconButton>
    </nav>
  );
}
