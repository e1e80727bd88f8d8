import { EMBEDDING_DIMENSION } from './embedding-model.js';

/** The one vector of a model's output; throws unless it has the model's dimension and unit length. */
export function tensorToVector(output: unknown): number[] {
  let value = toLists(output);
  while (Array.isArray(value) && value.length === 1 && Array.isArray(value[0])) value = value[0];
  if (!Array.isArray(value)) throw new Error('MiniLM returned a non-vector embedding result');
  const vector = value.map(Number);
  if (vector.length !== EMBEDDING_DIMENSION) {
    throw new Error(`MiniLM embedding dimension must be ${EMBEDDING_DIMENSION}, received ${vector.length}`);
  }
  if (!vector.every(Number.isFinite)) throw new Error('MiniLM embedding contained a non-finite value');
  const norm = Math.hypot(...vector);
  if (norm < 0.99 || norm > 1.01) {
    throw new Error(`MiniLM embedding was not unit-normalized (norm ${norm})`);
  }
  return vector;
}

/** What any embedder answers as one vector: the mean of its rows; empty when it is no vector. */
export function meanVector(output: unknown): number[] {
  const value = toLists(output);
  if (!Array.isArray(value)) return [];
  if (!Array.isArray(value[0])) return value.map(numberOrZero);
  const rows = value.filter(Array.isArray);
  return rows[0]!.map((_, place) => {
    const sum = rows.reduce((total, row) => total + numberOrZero(row[place]), 0);
    return sum / rows.length;
  });
}

/** The vector with length 1; empty when it has no direction. */
export function toUnitVector(vector: number[]): number[] {
  const norm = Math.hypot(...vector);
  return norm > 0 ? vector.map((value) => value / norm) : [];
}

function toLists(output: unknown): unknown {
  if (isTensor(output)) return output.tolist();
  if (output instanceof Float32Array || output instanceof Float64Array) return Array.from(output);
  return output;
}

function isTensor(value: unknown): value is { tolist(): unknown } {
  return (
    typeof value === 'object' && value !== null && 'tolist' in value && typeof value.tolist === 'function'
  );
}

function numberOrZero(value: unknown): number {
  return typeof value === 'number' ? value : 0;
}
