import type { ReactNode } from 'react';
import { classNames } from '../class-names.js';
import { Subject } from '../subject.js';
import { focusListOf } from './focus-list.js';
import { FewRowActions, type RowAction } from './row-actions.js';
import { DIMMED, rowActionsLook, rowLook } from './row-look.js';

/** What a row of a list shows. */
export type RowContent = {
  /** Stands above the row, where a new part of the list begins, such as "Last week". */
  heading?: string;
  title: string;
  /** The title tells so much that it may take a second line. */
  hasLongTitle?: boolean;
  /** Soft text below the title, of two lines at most. */
  detail?: ReactNode;
  icon?: ReactNode;
  badge?: ReactNode;
  /** Stands at the right end, such as a time or a count. */
  meta?: ReactNode;
  /** Buttons that appear with the pointer or the cursor, and the row's menu. */
  actions?: RowAction[];
  isDimmed?: boolean;
};

type ItemRowProps = {
  id: string;
  index: number;
  content: RowContent;
  isOpen: boolean;
  isCursor: boolean;
  isTicked?: boolean;
  onTick?: (upToHere: boolean) => void;
  onOpen: () => void;
};

export function ItemRow({ id, index, content, isOpen, isCursor, isTicked, onTick, onOpen }: ItemRowProps) {
  const { title, hasLongTitle, detail, icon, badge, meta, actions = [], isDimmed } = content;
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useSemanticElements lint/a11y/useFocusableInteractive: the list has the focus and the keys, and places its rows
    <div
      id={id}
      role="row"
      aria-labelledby={`${id}-title`}
      aria-rowindex={index + 1}
      aria-selected={onTick ? isTicked : isOpen}
      aria-current={isOpen || undefined}
      onClick={onOpen}
      className={classNames(
        rowLook({ isOpen, isTicked, isCursor }),
        'items-start gap-3 border-line border-b px-3 py-2',
      )}
    >
      {onTick && (
        <Cell className="flex h-5 items-center">
          <input
            type="checkbox"
            tabIndex={-1}
            aria-label={`Select ${title}`}
            checked={isTicked}
            readOnly
            onClick={(event) => {
              event.stopPropagation();
              focusListOf(event.currentTarget);
              onTick(event.shiftKey);
            }}
            className="size-4"
          />
        </Cell>
      )}
      <Cell className={classNames('flex min-w-0 flex-1 gap-3', isDimmed && DIMMED)}>
        {icon && <span className="flex h-5 items-center text-ink-faint [&_svg]:size-4">{icon}</span>}
        <div className="min-w-0 flex-1">
          <div className="flex items-center gap-2">
            <span
              id={`${id}-title`}
              title={title}
              className={classNames('min-w-0 text-sm', hasLongTitle ? 'line-clamp-2' : 'truncate')}
            >
              {title}
            </span>
            {badge}
            {meta && (
              <span className="ml-auto shrink-0 pl-2 text-ink-faint text-xs tabular-nums">{meta}</span>
            )}
          </div>
          {detail && <div className="line-clamp-2 break-words text-ink-faint text-xs">{detail}</div>}
        </div>
      </Cell>
      {actions.length > 0 && (
        <Cell className={classNames(rowActionsLook(isCursor), 'top-1')}>
          <Subject value={`${id}-title`}>
            <FewRowActions actions={actions} isReachable={isCursor} />
          </Subject>
        </Cell>
      )}
    </div>
  );
}

function Cell({ className, children }: { className: string; children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements lint/a11y/useFocusableInteractive: see above
    <div role="gridcell" className={className}>
      {children}
    </div>
  );
}
