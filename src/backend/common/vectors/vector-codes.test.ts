import { expect, test } from 'vitest';
import { EMBEDDING_DIMENSION } from '../embeddings/embedding-model.js';
import { createVectorCodes } from './vector-codes.js';

function writeVector(seed: number): Float32Array {
  let state = seed + 1;
  return Float32Array.from({ length: EMBEDDING_DIMENSION }, () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return state / 2 ** 32 - 0.5;
  });
}

// Rows are scored in blocks of 16,384, four at a time.
test.each([1, 6, 16_389])(
  'the most similar of %i vectors are among the candidates, and few others',
  (count) => {
    const codes = createVectorCodes();
    const vectors = Array.from({ length: count }, (_, row) => writeVector(row * 7919));
    for (const [row, vector] of vectors.entries()) codes.setRow(row, vector);
    const query = writeVector(-5);
    const records = [...vectors.keys()];
    const scores = vectors.map((vector) => vector.reduce((sum, value, at) => sum + value * query[at]!, 0));
    const best = records
      .filter((row) => scores[row]! > 0)
      .sort((a, b) => scores[b]! - scores[a]!)
      .slice(0, 10);
    const candidates = codes.findCandidates(query, records, 10);
    expect(candidates).toEqual(expect.arrayContaining(best));
    expect(candidates.length).toBeLessThan(100);
  },
);
