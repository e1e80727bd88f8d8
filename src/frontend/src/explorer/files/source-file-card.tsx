import { Button } from '#lib/ui/button.js';
import { focusListOf } from '#lib/ui/list/focus-list.js';
import type { RowAction } from '#lib/ui/list/row-actions.js';
import { rowLook } from '#lib/ui/list/row-look.js';

type SourceFileCardProps = {
  id: string;
  index: number;
  title: string;
  /** How long it is, and when it changed. */
  facts: string;
  actions: RowAction[];
  isOpen: boolean;
  isCursor: boolean;
};

/** One row of the list of files, with all that can be done with it in sight. */
export function SourceFileCard({ id, index, title, facts, actions, isOpen, isCursor }: SourceFileCardProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements lint/a11y/useFocusableInteractive lint/a11y/useKeyWithClickEvents: the list has the focus and the keys, and places its rows
    <div
      id={id}
      role="row"
      aria-labelledby={`${id}-title`}
      aria-rowindex={index + 1}
      aria-current={isOpen || undefined}
      onClick={() => actions[0]?.onSelect()}
      className={`${rowLook({ isOpen, isCursor })} flex-wrap items-center gap-x-3 gap-y-1 border-line border-b py-2 pr-1.5 pl-3`}
    >
      {/* biome-ignore lint/a11y/useSemanticElements lint/a11y/useFocusableInteractive: see above */}
      <div role="gridcell" className="min-w-40 flex-1">
        <p id={`${id}-title`} title={title} className="truncate text-sm">
          {title}
        </p>
        <p className="text-ink-faint text-xs tabular-nums">{facts}</p>
      </div>
      {/* biome-ignore lint/a11y/useSemanticElements lint/a11y/useFocusableInteractive: see above */}
      <div role="gridcell" className="flex">
        {actions.map(({ label, title: hint, isDanger, disabled, onSelect }) => (
          <Button
            key={label}
            size="small"
            look="quiet"
            tabIndex={isCursor ? undefined : -1}
            disabled={disabled}
            aria-label={`${label} ${title}`}
            title={hint}
            className={isDanger ? 'hover:text-bad' : undefined}
            onClick={(event) => {
              event.stopPropagation();
              focusListOf(event.currentTarget);
              onSelect();
            }}
          >
            {label}
          </Button>
        ))}
      </div>
    </div>
  );
}
