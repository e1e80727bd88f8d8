import type { ReactNode } from 'react';
import { classNames } from './class-names.js';

export type Column<Row> = {
  title: string;
  /** Figures stand at the right, so that their digits line up. */
  isNumber?: boolean;
  /** Left out where there is no room for every column. */
  isExtra?: boolean;
  cell: (row: Row) => ReactNode;
};

export function Table<Row>({
  label,
  columns,
  rows,
  rowKey,
}: {
  label: string;
  columns: Column<Row>[];
  rows: Row[];
  rowKey: (row: Row, index: number) => string | number;
}) {
  const look = ({ isNumber, isExtra }: Column<Row>) =>
    classNames('px-3 py-2', isNumber && 'text-right tabular-nums', isExtra && '@max-3xl:hidden');
  return (
    <div className="overflow-x-auto rounded-lg border border-line">
      <table aria-label={label} className="w-full text-sm">
        <thead className="bg-panel text-left text-ink-faint text-xs">
          <tr>
            {columns.map((column) => (
              <th key={column.title} className={classNames('font-medium', look(column))}>
                {column.title}
              </th>
            ))}
          </tr>
        </thead>
        <tbody className="divide-y divide-line">
          {rows.map((row, index) => (
            <tr key={rowKey(row, index)} className="hover:bg-panel">
              {columns.map((column) => (
                <td key={column.title} className={look(column)}>
                  {column.cell(row)}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
