import { formatByteSize } from '../../../../shared/format-byte-size.js';
import type { SourceFile } from '../../../../shared/memory-sources.js';
import { Button } from '../../lib/ui/button.js';
import { focusListOf } from '../../lib/ui/list/focus-list.js';
import type { RowAction } from '../../lib/ui/list/row-actions.js';
import { rowLook } from '../../lib/ui/list/row-look.js';

type SourceFileCardProps = {
  id: string;
  index: number;
  file: SourceFile;
  actions: RowAction[];
  isOpen: boolean;
  isCursor: boolean;
};

/** One row of the list of files. */
export function SourceFileCard({ id, index, file, actions, isOpen, isCursor }: SourceFileCardProps) {
  const { name, title = name } = file;
  return (
    // biome-ignore lint/a11y/useSemanticElements lint/a11y/useFocusableInteractive lint/a11y/useKeyWithClickEvents: the list has the focus and the keys, and places its rows
    <div
      id={id}
      role="row"
      aria-labelledby={`${id}-title`}
      aria-rowindex={index + 1}
      aria-current={isOpen || undefined}
      onClick={() => actions[0]?.onSelect()}
      className={`${rowLook({ isOpen, isCursor })} flex-wrap items-center gap-x-3 gap-y-1 border-line border-b px-3 py-2`}
    >
      {/* biome-ignore lint/a11y/useSemanticElements lint/a11y/useFocusableInteractive: see above */}
      <div role="gridcell" className="min-w-40 flex-1">
        <p id={`${id}-title`} title={title} className="truncate text-sm">
          {title}
        </p>
        <p className="text-ink-faint text-xs tabular-nums">{describeLength(file)}</p>
      </div>
      {/* biome-ignore lint/a11y/useSemanticElements lint/a11y/useFocusableInteractive: see above */}
      <div role="gridcell" className="flex gap-1">
        {actions.map(({ label, isDanger, disabled, onSelect }) => (
          <Button
            key={label}
            size="small"
            look="quiet"
            tabIndex={isCursor ? undefined : -1}
            disabled={disabled}
            aria-label={`${label} ${title}`}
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

/** Notes and pictures are made of neither messages nor nodes. */
function describeLength({ size, messageCount, nodeCount }: SourceFile): string {
  if (messageCount) return `${messageCount.toLocaleString()} messages`;
  return nodeCount === undefined ? formatByteSize(size) : `${nodeCount.toLocaleString()} nodes`;
}
