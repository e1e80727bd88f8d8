/*
 * Draws a heading that folds a section open and shut, with a freshness dot, a count and a turning
 * arrow. The parent owns the open state: a press calls onToggle, and the new isOpen comes back as
 * a prop. A stale section also carries a warning above its content, seen only while it is open.
 */
import { ChevronRight, type LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import { FoldButton } from '../../kit/fold-button.js';
import { freshnessDotClass, freshnessTitle, type KeptFreshness } from '../../kit/marks/freshness.js';

type ProfileSectionToggleProps = {
  title: string;
  icon: LucideIcon;
  isOpen: boolean;
  onToggle: () => void;
  /**
   * Left out, it counts as 0, and 0 shows no number at all.
   */
  count?: number;
  /**
   * Without it there is neither dot nor warning. If it is stale but has no day count, the warning
   * reads "0d since update".
   */
  freshness?: KeptFreshness;
  /**
   * Mounted only while the section is open, so any state held inside is lost on folding.
   */
  children: ReactNode;
};

/** One section of a profile, and whether it may be out of date. */
export function ProfileSectionToggle({
  title,
  icon: Icon,
  isOpen,
  onToggle,
  count = 0,
  freshness,
  children,
}: ProfileSectionToggleProps) {
  // Used twice on the dot, as tooltip and as accessible name, since colour alone would tell a
  // screen reader nothing.
  const age = freshnessTitle(freshness);
  return (
    <section>
      <FoldButton
        isOpen={isOpen}
        onToggle={onToggle}
        className="flex h-8 items-center gap-2 rounded-md px-1 hover:bg-raised"
      >
        <Icon aria-hidden className="size-3.5 shrink-0 text-ink-faint" />
        {freshness && (
          <span
            role="img"
            title={age}
            aria-label={age}
            className={`size-2 shrink-0 rounded-full ${freshnessDotClass(freshness)}`}
          />
        )}
        <span className="min-w-0 flex-1 truncate">{title}</span>
        {count > 0 && <span className="text-ink-faint text-xs">{count}</span>}
        <ChevronRight
          aria-hidden
          className={classNames(
            'size-3.5 shrink-0 text-ink-faint transition-transform',
            isOpen && 'rotate-90',
          )}
        />
      </FoldButton>
      {isOpen && (
        <div className="flex flex-col gap-1 px-1 pt-1 pb-3 text-ink-soft">
          {freshness?.isStale && (
            <p className="text-sun text-xs">
              May be outdated ({freshness.daysSinceUpdate ?? 0}d since update)
            </p>
          )}
          {children}
        </div>
      )}
    </section>
  );
}
