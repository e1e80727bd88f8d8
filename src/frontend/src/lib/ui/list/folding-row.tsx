import { ChevronRight } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { classNames } from '../class-names.js';

type FoldingRowProps = {
  /** What shows while it is closed, too: one line of text, badges and times. */
  summary: ReactNode;
  isOpen: boolean;
  onToggle: () => void;
  /** Buttons at the right end, which neither open nor close the row. */
  actions?: ReactNode;
  /** Between the summary and what is folded away, such as a progress bar. */
  below?: ReactNode;
  children: ReactNode;
};

/** An item whose details open below it. It belongs into a `RowList`. */
export function FoldingRow({ summary, isOpen, onToggle, actions, below, children }: FoldingRowProps) {
  const id = useId();
  return (
    <li tabIndex={-1} className="-outline-offset-2">
      <div className="relative flex items-center gap-2 py-2 px-3 hover:bg-raised/50">
        <button
          type="button"
          aria-expanded={isOpen}
          aria-controls={id}
          onClick={onToggle}
          // All of the row is the button, but for the actions in it.
          className="flex min-w-0 flex-1 items-center gap-2 text-left outline-none after:absolute after:inset-0 focus-visible:after:outline-2 focus-visible:after:outline-sun focus-visible:after:-outline-offset-2"
        >
          <ChevronRight
            aria-hidden
            className={classNames(
              'size-4 shrink-0 text-ink-faint transition-transform',
              isOpen && 'rotate-90',
            )}
          />
          <span className="flex min-w-0 flex-1 items-center gap-x-3 gap-y-1">{summary}</span>
        </button>
        {actions && <div className="relative flex shrink-0 items-center gap-1">{actions}</div>}
      </div>
      {below}
      <div id={id} hidden={!isOpen} className="pr-3 pb-3 pl-9">
        {isOpen && children}
      </div>
    </li>
  );
}
