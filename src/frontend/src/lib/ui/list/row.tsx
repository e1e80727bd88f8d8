import { type ReactNode, useId } from 'react';
import { classNames } from '../class-names.js';
import { Subject } from '../subject.js';
import { type RowAction, RowActions } from './row-actions.js';
import { DIMMED } from './row-look.js';
import { RowMenuButton } from './row-menu-button.js';

type RowProps = {
  /** A control or mark before the text, such as a box to tick. */
  lead?: ReactNode;
  title: ReactNode;
  detail?: ReactNode;
  /** Badges, times and other small facts in the last line. */
  facts?: ReactNode;
  /** One small fact at the right end, where the buttons are once the pointer is on the row. */
  meta?: ReactNode;
  actions?: RowAction[];
  isDimmed?: boolean;
  isTicked?: boolean;
  /** What else belongs to the item, such as a field to change it. */
  children?: ReactNode;
};

const MOST_BUTTONS = 3;

/** An item that is read and worked on where it stands, with its whole text. It belongs into a `RowList`. */
export function Row({
  lead,
  title,
  detail,
  facts,
  meta,
  actions = [],
  isDimmed,
  isTicked,
  children,
}: RowProps) {
  const titleId = useId();
  const hasMenu = actions.length > MOST_BUTTONS;
  return (
    <Subject value={titleId}>
      <li
        // Takes the focus over from a button that may vanish.
        tabIndex={-1}
        className={classNames(
          'group/row -outline-offset-2 flex items-start gap-3 px-3 py-2.5 [contain-intrinsic-size:auto_4rem] [content-visibility:auto]',
          isTicked ? 'bg-info/10' : 'hover:bg-raised/50',
        )}
      >
        {lead && (
          <div className="-ml-1.5 flex h-[22px] min-w-7 items-center justify-center [&>svg]:size-4">
            {lead}
          </div>
        )}
        <div className="min-w-0 flex-1">
          <div className={classNames('break-words', isDimmed && DIMMED)}>
            <div id={titleId}>{title}</div>
            {detail && <div className="text-ink-soft text-sm">{detail}</div>}
            {facts && (
              <div className="mt-1 flex flex-wrap items-center gap-x-2 gap-y-1 text-ink-faint text-xs">
                {facts}
              </div>
            )}
          </div>
          {children}
        </div>
        <div className="grid shrink-0 items-center justify-items-end *:[grid-area:1/1]">
          {meta && (
            <span className="text-ink-faint text-xs leading-[22px] group-focus-within/row:opacity-0 group-hover/row:opacity-0">
              {meta}
            </span>
          )}
          {actions.length > 0 && (
            <div className="relative -my-0.5 flex opacity-0 focus-within:opacity-100 group-hover/row:opacity-100 group-focus/row:opacity-100 has-data-[state=open]:opacity-100">
              <RowActions actions={hasMenu ? actions.slice(0, 1) : actions} />
              {hasMenu && <RowMenuButton actions={actions.slice(1)} />}
            </div>
          )}
        </div>
      </li>
    </Subject>
  );
}
