import { ChevronRight } from 'lucide-react';
import { type ReactNode, useEffect, useId, useRef } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import { Notice } from '#lib/ui/notice.js';

type ResultPanelProps = {
  title: string;
  /** Below the title, as counts and times are. */
  facts?: ReactNode;
  /** The step to do again where the result is about another text than the one in the editor. */
  outdatedBy?: string | false;
  /** What can be done with the result, in sight however far it is scrolled. */
  actions?: ReactNode;
  isOpen: boolean;
  onToggle: (isOpen: boolean) => void;
  children: ReactNode;
};

/** What a step has found. */
export function ResultPanel({
  title,
  facts,
  outdatedBy,
  actions,
  isOpen,
  onToggle,
  children,
}: ResultPanelProps) {
  const id = useId();
  const section = useRef<HTMLElement>(null);
  useEffect(() => {
    if (isOpen) section.current?.scrollIntoView({ block: 'nearest' });
  }, [isOpen]);
  return (
    <section ref={section} aria-label={title} className="scroll-mt-14 border-line border-b">
      {/* The pane has room above its tabs, which would push this one over its first line. */}
      <div className="sticky -top-2 z-10 flex flex-col gap-2.5 bg-panel py-3">
        <button
          type="button"
          aria-expanded={isOpen}
          aria-controls={id}
          onClick={() => onToggle(!isOpen)}
          className="flex w-full items-start gap-2 rounded-sm text-left"
        >
          <ChevronRight
            aria-hidden
            className={classNames(
              'mt-0.5 size-4 shrink-0 text-ink-faint transition-transform',
              isOpen && 'rotate-90',
            )}
          />
          <span className="min-w-0 flex-1">
            <span className="block font-medium text-sm">{title}</span>
            <span className="block text-ink-faint text-xs">
              {outdatedBy && <span className="text-sun">Outdated · </span>}
              {facts}
            </span>
          </span>
        </button>
        {isOpen && actions && <div className="flex flex-wrap items-center gap-2 pl-6">{actions}</div>}
      </div>
      <div id={id} hidden={!isOpen} className="flex flex-col gap-5 pb-6 pl-6">
        {isOpen && outdatedBy && (
          <Notice tone="warning">
            This is about an earlier text. {outdatedBy} again for the present one.
          </Notice>
        )}
        {isOpen && children}
      </div>
    </section>
  );
}
