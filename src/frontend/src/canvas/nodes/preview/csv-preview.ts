const MOST_ROWS = 10;
const CSV_CELL_MAX_CHARS = 50;

/** The head of a table. */
export type CsvPreview = { headers: string[]; rows: string[][]; remainingRowCount: number };

/** Nothing for a text without any line. */
export function parseCsvPreview(text: string): CsvPreview | null {
  const [headers, ...rows] = text.split(/\r?\n/).filter((line) => line.trim());
  if (headers === undefined) return null;
  return {
    headers: parseCsvLine(headers),
    rows: rows.slice(0, MOST_ROWS).map(parseCsvLine),
    remainingRowCount: Math.max(0, rows.length - MOST_ROWS),
  };
}

/** A quoted field can hold commas, and quotes that are doubled; none goes on in the next line. */
export function parseCsvLine(line: string): string[] {
  const fields: string[] = [];
  let field = '';
  let isQuoted = false;
  for (let index = 0; index < line.length; index++) {
    const sign = line[index];
    if (sign === '"' && isQuoted && line[index + 1] === '"') {
      field += '"';
      index++;
    } else if (sign === '"') {
      isQuoted = !isQuoted;
    } else if (sign === ',' && !isQuoted) {
      fields.push(field.trim());
      field = '';
    } else {
      field += sign;
    }
  }
  return [...fields, field.trim()];
}

export function truncateCsvCell(text: string): string {
  return text.length > CSV_CELL_MAX_CHARS ? `${text.slice(0, CSV_CELL_MAX_CHARS)}…` : text;
}
