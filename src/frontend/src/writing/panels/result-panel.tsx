import { ChevronRight } from 'lucide-react';
import { type ReactNode, useEffect, useId, useRef } from 'react';
import { classNames } from '../../lib/class-names.js';

type ResultPanelProps = {
  title: string;
  /** Stands in the line of the title, as counts and times do. */
  facts?: ReactNode;
  actions?: ReactNode;
  /** A line that is there also while the panel is folded. */
  bar?: ReactNode;
  isOpen: boolean;
  onToggle: (isOpen: boolean) => void;
  children: ReactNode;
};

/** What a step has found, below the editor. Its title stays in sight while it scrolls. */
export function ResultPanel({ title, facts, actions, bar, isOpen, onToggle, children }: ResultPanelProps) {
  const id = useId();
  const section = useRef<HTMLElement>(null);
  useEffect(() => {
    if (isOpen) section.current?.scrollIntoView({ block: 'nearest' });
  }, [isOpen]);
  return (
    <section ref={section} aria-label={title} className="shrink-0 border-line border-t">
      <div className="sticky top-0 z-10 flex min-h-11 flex-wrap items-center gap-x-3 gap-y-1 bg-panel px-4 py-1.5">
        <button
          type="button"
          aria-expanded={isOpen}
          aria-controls={id}
          onClick={() => onToggle(!isOpen)}
          className="flex min-w-0 flex-1 items-center gap-2 rounded-sm py-1 text-left"
        >
          <ChevronRight
            aria-hidden
            className={classNames(
              'size-4 shrink-0 text-ink-faint transition-transform',
              isOpen && 'rotate-90',
            )}
          />
          <span className="shrink-0 font-medium text-sm">{title}</span>
          <span className="truncate text-ink-faint text-xs">{facts}</span>
        </button>
        {actions && <div className="flex shrink-0 items-center gap-2">{actions}</div>}
      </div>
      {bar && <div className="flex flex-wrap items-center gap-3 border-line border-t px-4 py-2">{bar}</div>}
      <div id={id} hidden={!isOpen} className="flex flex-col gap-5 border-line border-t px-4 py-4">
        {isOpen && children}
      </div>
    </section>
  );
}
