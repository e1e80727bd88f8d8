import type { ReactNode } from 'react';
import { classNames } from '../../class-names.js';
import { type RowAction, RowActions } from './row-actions.js';

type RowProps = {
  /** A control or mark before the text, such as a box to tick. */
  lead?: ReactNode;
  title: ReactNode;
  detail?: ReactNode;
  /** Badges, times and other small facts in the last line. */
  facts?: ReactNode;
  actions?: RowAction[];
  isDimmed?: boolean;
  isTicked?: boolean;
  /** What else belongs to the item, such as a field to change it. */
  children?: ReactNode;
};

/** An item that is read and worked on where it stands, with its whole text. It belongs into a `RowList`. */
export function Row({ lead, title, detail, facts, actions = [], isDimmed, isTicked, children }: RowProps) {
  return (
    <li
      className={classNames(
        'group/row flex items-start gap-3 px-3 py-2.5 [contain-intrinsic-size:auto_4rem] [content-visibility:auto]',
        isTicked ? 'bg-info/10' : 'hover:bg-raised/50',
      )}
    >
      {lead && (
        <div className="-ml-1.5 flex h-[22px] min-w-7 items-center justify-center [&>svg]:size-4">{lead}</div>
      )}
      <div className="min-w-0 flex-1">
        <div className={classNames('break-words', isDimmed && 'opacity-60')}>
          <div>{title}</div>
          {detail && <div className="text-ink-soft text-sm">{detail}</div>}
          {facts && (
            <div className="mt-1 flex flex-wrap items-center gap-x-2 gap-y-1 text-ink-faint text-xs">
              {facts}
            </div>
          )}
        </div>
        {children}
      </div>
      {actions.length > 0 && (
        <div className="-my-0.5 flex shrink-0 opacity-0 focus-within:opacity-100 group-hover/row:opacity-100">
          <RowActions actions={actions} />
        </div>
      )}
    </li>
  );
}
