import { Children, type ReactNode } from 'react';
import { useHeldFocus } from '../use-held-focus.js';
import { useLongList } from './use-long-list.js';

type RowListProps = {
  label: string;
  /** Stands above the rows, such as a `SelectionBar`. */
  bar?: ReactNode;
  children: ReactNode;
};

/** Items that are read and worked on where they stand. Each child is a `Row`; of many, only those in sight exist. */
export function RowList({ label, bar, children }: RowListProps) {
  const rows = Children.toArray(children);
  const { list, start, end, style } = useLongList(rows);
  // Also where no screen is around the list, as in a dialog.
  useHeldFocus(list);
  return (
    <div className="overflow-hidden rounded-lg border border-line bg-panel">
      {bar}
      <ul ref={list} aria-label={label} data-rows style={style} className="divide-y divide-line outline-none">
        {rows.slice(start, end)}
      </ul>
    </div>
  );
}
