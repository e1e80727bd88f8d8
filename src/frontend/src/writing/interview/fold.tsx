/*
 * Folds fields away under a title and a note by means of the browser's own `details` element, so
 * no React state is needed and the children stay mounted, with what they hold, while folded.
 */
import { ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';

/** Fields that few need. */
export function Fold({ title, note, children }: { title: string; note: string; children: ReactNode }) {
  return (
    <details className="group">
      <summary className="flex cursor-pointer list-none items-center gap-1.5 rounded-sm text-ink-soft text-sm hover:text-ink">
        <ChevronRight aria-hidden className="size-4 shrink-0 transition-transform group-open:rotate-90" />
        <span className="min-w-0 break-words">
          {title} <span className="text-ink-faint">{note}</span>
        </span>
      </summary>
      <div className="mt-3 flex flex-col gap-4 border-line border-l pl-4">{children}</div>
    </details>
  );
}
