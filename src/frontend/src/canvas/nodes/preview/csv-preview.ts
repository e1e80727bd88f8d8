/*
 * Cuts a CSV text down to a head and a few rows for display, and shortens single cells.
 */
import { shortenText } from '#shared/texts/cut-text.js';
import { parseTableHead } from '#shared/values/parse-csv.js';

const MOST_ROWS = 10;
const CSV_CELL_MAX_CHARS = 50;

/** The head of a table. */
export type CsvPreview = { headers: string[]; rows: string[][]; remainingRowCount: number };

/** Nothing for a text without any line. */
export function parseCsvPreview(text: string): CsvPreview | null {
  const { rows: all, remainingRowCount } = parseTableHead(text);
  const [headers, ...rows] = all;
  if (headers === undefined) return null;
  // Rows cut here add to those that `parseTableHead` left out: 12 read and 0 left out give 10
  // shown, 2 remaining.
  return {
    headers,
    rows: rows.slice(0, MOST_ROWS),
    remainingRowCount: Math.max(0, rows.length - MOST_ROWS) + remainingRowCount,
  };
}

export function truncateCsvCell(text: string): string {
  return shortenText(text, CSV_CELL_MAX_CHARS);
}
