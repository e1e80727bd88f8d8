/*
 * Draws a parsed CSV preview as a table, with a line below it for the rows that were left out. The
 * headers set the width: each row is fitted to their number before it is drawn.
 */
import { type CsvPreview, truncateCsvCell } from '../../preview/csv-preview.js';

type CsvPreviewTableProps = CsvPreview & { caption?: string };

export function CsvPreviewTable({
  headers,
  rows,
  remainingRowCount,
  caption = 'CSV file preview',
}: CsvPreviewTableProps) {
  // Without headers there are no columns to fit rows to, so this counts as an empty file. With
  // three headers, a row of two cells gets an empty third one, and a row of four loses its last.
  if (headers.length === 0) return <p className="text-ink-faint">Empty CSV file</p>;
  return (
    <div className="nodrag nowheel max-h-100 cursor-text select-text overflow-auto text-xs">
      <table className="border-collapse">
        <caption className="sr-only">{caption}</caption>
        <thead>
          <CsvRow cells={headers} as="th" />
        </thead>
        <tbody>
          {rows.map((row, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: rows never move, and may repeat
            <CsvRow key={index} cells={headers.map((_, column) => row[column] ?? '')} as="td" />
          ))}
        </tbody>
      </table>
      {remainingRowCount > 0 && (
        <p className="mt-1 text-ink-faint">
          … and {remainingRowCount} more {remainingRowCount === 1 ? 'row' : 'rows'}
        </p>
      )}
    </div>
  );
}

function CsvRow({ cells, as: Cell }: { cells: string[]; as: 'th' | 'td' }) {
  return (
    <tr>
      {cells.map((cell, column) => {
        // The full text goes into the tooltip only when the cell was really cut.
        const shown = truncateCsvCell(cell);
        return (
          <Cell
            // biome-ignore lint/suspicious/noArrayIndexKey: columns never move, and may repeat
            key={column}
            title={shown === cell ? undefined : cell}
            className="max-w-37.5 truncate border border-line px-2 py-1 text-left font-normal [th&]:bg-ground [th&]:font-medium"
          >
            {shown}
          </Cell>
        );
      })}
    </tr>
  );
}
