/** The first rows of a table, and how many lines follow them. */
export type TableHead = { rows: string[][]; remainingRowCount: number };

/** Nobody reads more rows of a table than fit in here, and parsing takes its time. */
export const TABLE_HEAD_LENGTH = 256 * 1024;

/** The order decides where two are equally frequent: then the comma belongs to the words. */
const DELIMITERS = ['\t', ';', '|', ','];

/**
 * Reads the beginning of a table as spreadsheets save it. Without a `delimiter`, the first line tells it: spreadsheets
 * take another one where numbers have commas.
 */
export function parseTableHead(table: string, delimiter?: string): TableHead {
  // On old Macs, lines end with a carriage return alone.
  const lines = table.includes('\n') ? table : table.replaceAll('\r', '\n');
  const text = lines.replace(/^\uFEFF/, '');
  // Some programs name the delimiter in a line of its own.
  const [declaration = '', declared] = /^sep=(.)\r?\n/i.exec(text) ?? [];
  const content = text.slice(declaration.length);
  const end =
    content.length > TABLE_HEAD_LENGTH
      ? content.lastIndexOf('\n', TABLE_HEAD_LENGTH) + 1 || TABLE_HEAD_LENGTH
      : content.length;
  return {
    rows: parseCsv(content.slice(0, end), delimiter || declared || findDelimiter(content)),
    remainingRowCount: content.slice(end).match(/\S.*/g)?.length ?? 0,
  };
}

/** Rows of fields. A quoted field may hold the delimiter, line breaks and doubled quotes. */
function parseCsv(text: string, delimiter: string): string[][] {
  const rows: string[][] = [];
  let row: string[] = [];
  let field = '';
  let isQuoted = false;

  const endField = () => {
    row.push(field.trim());
    field = '';
  };
  const endRow = () => {
    endField();
    if (row.length > 1 || row[0]) rows.push(row);
    row = [];
  };

  for (let position = 0; position < text.length; position += 1) {
    const character = text[position]!;
    if (isQuoted) {
      if (character !== '"') field += character;
      else if (text[position + 1] === '"') {
        field += '"';
        position += 1;
      } else isQuoted = false;
    } else if (character === '"' && field.trim() === '') isQuoted = true;
    else if (character === delimiter) endField();
    else if (character === '\n') endRow();
    else field += character;
  }
  endRow();
  return rows;
}

/** The most frequent delimiter in the first line that has any, outside of quotes. A title may stand above that line. */
function findDelimiter(text: string): string {
  for (const line of text.split('\n', 10)) {
    const unquoted = line.replace(/"[^"]*"/g, '');
    const counts = DELIMITERS.map((delimiter) => unquoted.split(delimiter).length - 1);
    const most = Math.max(...counts);
    if (most > 0) return DELIMITERS[counts.indexOf(most)]!;
  }
  return ',';
}
