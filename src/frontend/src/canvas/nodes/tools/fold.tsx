/*
 * Shows a line that opens and closes its children. The title is a function of the open state, so a
 * caller can word it differently for each. Children are mounted only while the fold is open, so
 * state of their own is lost on closing.
 */
import { ChevronRight } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { classNames } from '../../../lib/class-names.js';

/** A line that opens and closes what belongs to it; closed at first. */
export function Fold({ title, children }: { title: (isOpen: boolean) => ReactNode; children: ReactNode }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <div>
      <button
        type="button"
        aria-expanded={isOpen}
        onPointerDown={(event) => event.stopPropagation()}
        onClick={(event) => {
          // Together with the same call on pointer down, this keeps a press on the fold from also
          // reaching the handlers of elements around it.
          event.stopPropagation();
          setIsOpen(!isOpen);
        }}
        className="nodrag flex w-full items-start gap-1 rounded-sm text-left hover:text-ink"
      >
        <ChevronRight
          aria-hidden
          className={classNames('mt-0.5 size-3.5 shrink-0 transition-transform', isOpen && 'rotate-90')}
        />
        <span className="min-w-0 flex-1 break-words">{title(isOpen)}</span>
      </button>
      {isOpen && <div className="mt-1 ml-4.5">{children}</div>}
    </div>
  );
}
