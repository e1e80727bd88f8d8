import { ChevronRight } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import { FoldButton } from './fold-button.js';

type FoldProps = { title: (isOpen: boolean) => ReactNode; isOpenAtFirst?: boolean; children: ReactNode };

/** A line that opens and closes what belongs to it. */
export function Fold({ title, isOpenAtFirst = false, children }: FoldProps) {
  const [isOpen, setIsOpen] = useState(isOpenAtFirst);
  return (
    <div>
      <FoldButton
        isOpen={isOpen}
        onToggle={() => setIsOpen(!isOpen)}
        className="flex items-start gap-1 rounded-sm hover:text-ink"
      >
        <ChevronRight
          aria-hidden
          className={classNames('mt-0.5 size-3.5 shrink-0 transition-transform', isOpen && 'rotate-90')}
        />
        <span className="min-w-0 flex-1 break-words">{title(isOpen)}</span>
      </FoldButton>
      {isOpen && <div className="mt-1 ml-4.5">{children}</div>}
    </div>
  );
}
