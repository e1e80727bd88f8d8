import { EMBEDDING_DIMENSION } from '../embeddings/embedding-model.js';
import { VECTOR_CODES_WASM } from './vector-codes-wasm.js';

type Calculations = {
  encode(from: number, to: number): number;
  score(row: number, end: number, apart: number, query: number, out: number): void;
};

const PAGE = 65_536;
const ROWS_AT_ONCE = 16_384;
/** The query and the numbers of a vector are put here by turns, and behind them the scores. */
const INPUT_AT = 0;
const SCORES_AT = 4096;
const CODES_AT = 2 * PAGE;
/** A record without any similarity is never among the most similar ones. */
const LEAST_SIMILARITY = Number.MIN_VALUE;
/** Every number is at most half a step from its code. */
const LARGEST_ERROR = Math.sqrt(EMBEDDING_DIMENSION) / 2;

const calculations = new WebAssembly.Module(Buffer.from(VECTOR_CODES_WASM, 'base64'));

/**
 * Vectors with one byte for each number. Scoring them takes a sixth of the time and tells which few vectors can be among
 * the best, so that only those need an exact look.
 */
export function createVectorCodes() {
  const memory = new WebAssembly.Memory({ initial: 3, maximum: 65_536 });
  // The module exports these two.
  const { encode, score } = new WebAssembly.Instance(calculations, { env: { memory } })
    .exports as Calculations;
  let steps = new Float32Array(ROWS_AT_ONCE);
  let count = 0;
  /** The largest step of the rows that are scored together. */
  const largestSteps: number[] = [];

  /** Puts the vector into a row; the rows are filled without gaps. */
  function setRow(row: number, vector: Float32Array) {
    if (row === steps.length) {
      const grown = new Float32Array(Math.ceil(1.25 * steps.length));
      grown.set(steps);
      steps = grown;
    }
    count = Math.max(count, row + 1);
    // With room for four rows more, since rows are scored in fours.
    const missing = CODES_AT + (count + 4) * EMBEDDING_DIMENSION - memory.buffer.byteLength;
    if (missing > 0) memory.grow(Math.ceil((missing + memory.buffer.byteLength / 8) / PAGE));
    new Float32Array(memory.buffer, INPUT_AT, EMBEDDING_DIMENSION).set(vector);
    const step = encode(INPUT_AT, CODES_AT + row * EMBEDDING_DIMENSION);
    steps[row] = step;
    const block = Math.floor(row / ROWS_AT_ONCE);
    largestSteps[block] = Math.max(largestSteps[block] ?? 0, step);
  }

  /** The rows that may belong to one of the records most similar to the query, which `recordOf` tells for each row; -1 for none. */
  function findCandidates(query: Float32Array, recordOf: readonly number[], maxCount: number): number[] {
    const largest = query.reduce((most, value) => Math.max(most, Math.abs(value)), 0);
    if (largest === 0) return [];
    const queryStep = largest / 32_767;
    new Int16Array(memory.buffer, INPUT_AT, EMBEDDING_DIMENSION).set(
      query.map((value) => Math.round(value / queryStep)),
    );
    const errorOfStep = LARGEST_ERROR * Math.hypot(...query) * 1.001;
    const scores = new Int32Array(memory.buffer, SCORES_AT, ROWS_AT_ONCE);
    const surest = createSurestRecords(maxCount);
    let limit = LEAST_SIMILARITY;
    const candidates: { row: number; most: number }[] = [];
    for (let first = 0; first < count; first += ROWS_AT_ONCE) {
      const length = Math.min(ROWS_AT_ONCE, count - first);
      const start = CODES_AT + first * EMBEDDING_DIMENSION;
      const apart = Math.ceil(length / 4) * EMBEDDING_DIMENSION;
      score(start, start + apart, apart, INPUT_AT, SCORES_AT);
      const blockSteps = steps.subarray(first, first + length);
      const largestStep = largestSteps[first / ROWS_AT_ONCE]!;
      const findLeastScore = () => (limit / largestStep - errorOfStep) / queryStep;
      let leastScore = findLeastScore();
      for (let row = 0; row < length; row++) {
        // Tells of nearly all rows that they are not wanted, without a look at their steps.
        if (scores[row]! < leastScore) continue;
        const most = blockSteps[row]! * (scores[row]! * queryStep + errorOfStep);
        if (most < limit) continue;
        candidates.push({ row: first + row, most });
        const least = most - 2 * blockSteps[row]! * errorOfStep;
        if (least <= limit) continue;
        limit = surest.offer(recordOf[first + row]!, least);
        leastScore = findLeastScore();
      }
    }
    return candidates.filter(({ most }) => most >= limit).map(({ row }) => row);
  }

  return { setRow, findCandidates };
}

/** The records that are surely among the most similar ones so far, each with the least that its best row has. */
function createSurestRecords(maxCount: number) {
  const surest: { record: number; least: number }[] = [];

  /** Answers how much a row needs to come among them. */
  function offer(record: number, least: number): number {
    const known = surest.findIndex((other) => other.record === record);
    const isBetter = record >= 0 && !(known >= 0 && surest[known]!.least >= least);
    if (isBetter) {
      if (known >= 0) surest.splice(known, 1);
      const place = surest.findIndex((other) => other.least < least);
      surest.splice(place < 0 ? surest.length : place, 0, { record, least });
      surest.length = Math.min(surest.length, maxCount);
    }
    return surest.length === maxCount ? surest.at(-1)!.least : LEAST_SIMILARITY;
  }

  return { offer };
}
