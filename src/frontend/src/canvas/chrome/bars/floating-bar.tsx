import { GripVertical } from 'lucide-react';
import type { ReactNode } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import { useDraggablePosition } from './use-draggable-position.js';

type FloatingBarProps = {
  label: string;
  storageKey: string;
  /** Where it stands, in the middle, until the user moves it. */
  side: 'top' | 'bottom';
  children: ReactNode;
};

/**
 * A toolbar over the canvas that the user puts where it suits them. A long one scrolls within the room at its right;
 * where that is too little, the empty boxes above and before it give way, so that a small window never hides it.
 */
export function FloatingBar({ label, storageKey, side, children }: FloatingBarProps) {
  const { position, barRef, gripProps } = useDraggablePosition(storageKey);
  const rise = position ? `0 1 ${position.y}px` : side === 'top' ? '0 1 12px' : '1 1 0';
  const left = position?.x ?? 0;
  return (
    <div
      className={classNames(
        '@container pointer-events-none absolute inset-x-3 top-0 bottom-3 flex flex-col',
        side === 'bottom' && 'folds-away',
      )}
    >
      <div style={{ flex: rise }} />
      {/* At the lower edge, the controls of the view stand at the left, and the inspector at the right. */}
      <div
        className={classNames(
          'flex shrink-0',
          !position && 'justify-center',
          !position && side === 'bottom' && 'pr-11 pl-38',
        )}
      >
        <div style={{ flex: `0 1 ${left}px` }} />
        <section
          ref={barRef}
          aria-label={label}
          style={{ maxWidth: `max(min(100%, 56rem), calc(100% - ${left}px))` }}
          className="pointer-events-auto flex shrink-0 items-center gap-1 rounded-md border border-line-strong bg-panel p-1 shadow-float"
        >
          <button
            type="button"
            title="Drag to reposition"
            aria-label={`Move ${label} with the arrow keys`}
            className="cursor-grab! touch-none self-stretch rounded-sm text-ink-faint hover:text-ink active:cursor-grabbing!"
            {...gripProps}
          >
            <GripVertical className="size-4" />
          </button>
          {children}
        </section>
      </div>
    </div>
  );
}
