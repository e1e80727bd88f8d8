import type { ReactNode } from 'react';

type RowListProps = {
  label: string;
  /** Stands above the rows, such as a `SelectionBar`. */
  bar?: ReactNode;
  children: ReactNode;
};

/** Items that are read and worked on where they stand. Each child is a `Row`. */
export function RowList({ label, bar, children }: RowListProps) {
  return (
    <div className="overflow-hidden rounded-lg border border-line bg-panel">
      {bar}
      <ul
        aria-label={label}
        data-rows
        // Takes the focus over from a button that vanishes with its row.
        tabIndex={-1}
        className="divide-y divide-line outline-none"
      >
        {children}
      </ul>
    </div>
  );
}
