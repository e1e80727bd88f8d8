import { EMBEDDING_DIMENSION } from '../embeddings/embedding-model.js';
import { parseRecord } from '../records/parse-record.js';

/** Vectors beside the ids of their records. The values of all rows lie in one array, which has room for more rows. */
export type VectorRows = { ids: string[]; values: Float32Array };

const ROW_START = Buffer.from('{"id":"');
const VECTOR_START = Buffer.from('"vector":[');
const ROW_END = Buffer.from(']}');
const QUOTE = 0x22;
const MIN_LENGTH = 256 * EMBEDDING_DIMENSION;
const POWERS_OF_TEN = Array.from({ length: 64 }, (_, exponent) => 10 ** exponent);

export function createVectorRows(): VectorRows {
  return { ids: [], values: new Float32Array(0) };
}

export function appendRows(rows: VectorRows, added: VectorRows) {
  const offset = reserveRows(rows, added.ids.length);
  rows.values.set(usedValues(added), offset);
  for (const id of added.ids) rows.ids.push(id);
}

export function rowVector({ values }: VectorRows, row: number): Float32Array {
  return values.subarray(row * EMBEDDING_DIMENSION, (row + 1) * EMBEDDING_DIMENSION);
}

export function usedValues({ ids, values }: VectorRows): Float32Array {
  return values.subarray(0, ids.length * EMBEDDING_DIMENSION);
}

/** Adds the row of a line; a line that holds no vector is passed over. */
export function addVectorLine(rows: VectorRows, line: Buffer) {
  const offset = reserveRows(rows, 1);
  const id = readPlainId(line);
  // Four times as fast as `JSON.parse`, which counts with a hundred thousand vectors.
  if (id !== undefined) {
    const start = line.indexOf(VECTOR_START, ROW_START.length + id.length);
    const end = start < 0 ? -1 : readValues(line, start + VECTOR_START.length, rows.values, offset);
    if (end === line.length - ROW_END.length) {
      rows.ids.push(id);
      return;
    }
    rows.values.fill(0, offset, offset + EMBEDDING_DIMENSION);
  }
  const { id: givenId, vector } = parseRecord(line.toString()) ?? {};
  if (typeof givenId !== 'string' || !Array.isArray(vector)) return;
  rows.values.set(vector.slice(0, EMBEDDING_DIMENSION).map(Number), offset);
  rows.ids.push(givenId);
}

/** The id that a line of a vector file tells; nothing when the line is damaged or its id is no text. */
export function readRowId(line: Buffer): string | undefined {
  const id = readPlainId(line) ?? parseRecord(line.toString())?.id;
  return typeof id === 'string' ? id : undefined;
}

/** The id of a line as the application writes them, which needs no parsing of the whole line. */
function readPlainId(line: Buffer): string | undefined {
  if (!line.subarray(0, ROW_START.length).equals(ROW_START)) return undefined;
  if (!line.subarray(-ROW_END.length).equals(ROW_END)) return undefined;
  const id = line.toString('latin1', ROW_START.length, line.indexOf(QUOTE, ROW_START.length));
  return /^[\w-]+$/.test(id) ? id : undefined;
}

/** Answers the offset of the first free row. */
function reserveRows(rows: VectorRows, count: number): number {
  const offset = rows.ids.length * EMBEDDING_DIMENSION;
  const needed = offset + count * EMBEDDING_DIMENSION;
  if (needed > rows.values.length) {
    const grown = new Float32Array(Math.max(needed, MIN_LENGTH, Math.ceil(rows.values.length * 1.5)));
    grown.set(usedValues(rows));
    rows.values = grown;
  }
  return offset;
}

/** Reads numbers up to the end of their list; answers where that is, or -1 when something else comes first. */
function readValues(text: Buffer, start: number, values: Float32Array, offset: number): number {
  const last = offset + EMBEDDING_DIMENSION;
  let position = start;
  for (let place = offset; ; place++) {
    let byte = text[position]!;
    const isNegative = byte === 0x2d;
    if (isNegative) byte = text[++position]!;
    let digits = 0;
    let decimals = 0;
    for (; byte >= 0x30 && byte <= 0x39; byte = text[++position]!) digits = digits * 10 + byte - 0x30;
    if (byte === 0x2e) {
      const first = position + 1;
      byte = text[++position]!;
      for (; byte >= 0x30 && byte <= 0x39; byte = text[++position]!) digits = digits * 10 + byte - 0x30;
      decimals = position - first;
    }
    if (byte === 0x65 && text[position + 1] === 0x2d) {
      let exponent = 0;
      position += 2;
      byte = text[position]!;
      for (; byte >= 0x30 && byte <= 0x39; byte = text[++position]!) exponent = exponent * 10 + byte - 0x30;
      decimals += exponent;
    }
    const value = digits / (POWERS_OF_TEN[decimals] ?? Number.POSITIVE_INFINITY);
    if (place < last) values[place] = isNegative ? -value : value;
    if (byte === 0x5d) return position;
    if (byte !== 0x2c) return -1;
    position += 1;
  }
}
