import { type FileState, type NewLines, readNewLines, splitLines } from '../shards/growing-file.js';
import { addVectorLine, createVectorRows, usedValues, type VectorRows } from './vector-rows.js';

/** Reads the rows of a vector file, or only those that were appended; nothing when it has not changed. */
export async function readVectorLines(
  path: string,
  known?: FileState,
): Promise<(NewLines & { rows: VectorRows }) | undefined> {
  const rows = createVectorRows();
  const news = await readNewLines(path, known, (piece) => {
    for (const line of splitLines(piece)) addVectorLine(rows, line);
  });
  return news && { ...news, rows: { ids: rows.ids, values: usedValues(rows).slice() } };
}
