import { EMBEDDING_DIMENSION } from './embeddings/embedding-model.js';
import type { VectorRows } from './vector-rows.js';

/** `recordNumbers` tells the record of each row; a record may have several rows. */
export type NumberedRows = { rows: VectorRows; recordNumbers: readonly number[] };

/** The best similarity of each record's rows with the query, by record number; 0 when none is similar. */
export function scoreRecords(
  shards: Iterable<NumberedRows>,
  recordCount: number,
  queryVector: readonly number[],
): Float64Array {
  const scores = new Float64Array(recordCount);
  // A shorter vector counts as ending in zeros, which add nothing to the product.
  const query = new Float32Array(EMBEDDING_DIMENSION);
  query.set(queryVector.slice(0, EMBEDDING_DIMENSION));
  for (const { rows, recordNumbers } of shards) {
    const { values } = rows;
    for (let row = 0; row < recordNumbers.length; row++) {
      const score = dotProduct(values, row * EMBEDDING_DIMENSION, query);
      const record = recordNumbers[row]!;
      if (score > scores[record]!) scores[record] = score;
    }
  }
  return scores;
}

/** In four sums, since the processor adds to all of them at the same time. */
function dotProduct(values: Float32Array, offset: number, query: Float32Array): number {
  let first = 0;
  let second = 0;
  let third = 0;
  let fourth = 0;
  for (let place = 0; place < EMBEDDING_DIMENSION; place += 4) {
    first += values[offset + place]! * query[place]!;
    second += values[offset + place + 1]! * query[place + 1]!;
    third += values[offset + place + 2]! * query[place + 2]!;
    fourth += values[offset + place + 3]! * query[place + 3]!;
  }
  return first + second + third + fourth;
}
