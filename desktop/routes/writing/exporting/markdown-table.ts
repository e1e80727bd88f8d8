import { parseInlineRuns } from '../../../utils/writing/docx-export/inline-runs.js';
import type { DocxColumn, DocxRun } from '../../../utils/writing/docx-export/write-docx.js';

const RULER = /^\s*\|?\s*:?-+:?\s*(?:\|\s*:?-+:?\s*)*\|?$/;

/** The columns of a table, when this line stands below its titles. */
export function readColumns(line: string, titles: string): DocxColumn[] | null {
  if (!line.includes('|') || !RULER.test(line)) return null;
  const rulers = splitRow(line);
  if (rulers.length !== splitRow(titles).length) return null;
  return rulers.map((ruler) => {
    if (!ruler.endsWith(':')) return 'left';
    return ruler.startsWith(':') ? 'center' : 'right';
  });
}

/** The text of each cell; a short row gets empty ones. */
export function readRow(line: string, count: number): DocxRun[][] {
  const cells = splitRow(line);
  return Array.from({ length: count }, (_, column) => parseInlineRuns(cells[column] ?? ''));
}

function splitRow(line: string): string[] {
  return line
    .trim()
    .replace(/^\||(?<!\\)\|$/g, '')
    .split(/(?<!\\)\|/)
    .map((cell) => cell.trim().replaceAll('\\|', '|'));
}
