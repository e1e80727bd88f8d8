import { ChevronRight } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { classNames } from '#lib/ui/class-names.js';

type FoldProps = { title: (isOpen: boolean) => ReactNode; isOpenAtFirst?: boolean; children: ReactNode };

/** A line that opens and closes what belongs to it. */
export function Fold({ title, isOpenAtFirst = false, children }: FoldProps) {
  const [isOpen, setIsOpen] = useState(isOpenAtFirst);
  return (
    <div>
      <button
        type="button"
        aria-expanded={isOpen}
        onPointerDown={(event) => event.stopPropagation()}
        onClick={(event) => {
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
