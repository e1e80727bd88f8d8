import { closeSync, mkdirSync, openSync, writeSync } from 'node:fs';
import { join } from 'node:path';
import { fileQueue } from '#base/files/work-queue.js';
import type { MemoryEntry } from '#store/records/memory-entry.js';
import { vectorShardPath } from '#store/vectors/vector-files.js';
import { openVectorIndex } from '#store/vectors/vector-index.js';

const DIMENSION = 384;
const RANDOM_VECTORS = 500;

/** Gives every record a vector, and opens the vectors once, as every start but the first finds them. */
export async function generateVectors(memoryPath: string, records: MemoryEntry[]) {
  mkdirSync(join(memoryPath, 'vectors', 'embeddings'), { recursive: true });
  // Written out once, since turning numbers into text would take longer than everything else.
  const vectors = Array.from({ length: RANDOM_VECTORS }, () => randomVector().map(String));
  const files = new Map<string, number>();
  for (const [number, record] of records.entries()) {
    const path = vectorShardPath(memoryPath, record);
    const file = files.get(path) ?? openSync(path, 'a');
    files.set(path, file);
    const numbers = vectors[number % RANDOM_VECTORS]!;
    // The same numbers in another order are another vector.
    const start = Math.floor(number / RANDOM_VECTORS) % DIMENSION;
    const vector = [...numbers.slice(start), ...numbers.slice(0, start)].join(',');
    writeSync(file, `{"id":"${record.id}","chunk":0,"vector":[${vector}]}\n`);
  }
  for (const file of files.values()) closeSync(file);
  await openVectorIndex(memoryPath).read();
  await fileQueue.drain();
}

function randomVector(): number[] {
  const numbers = Array.from({ length: DIMENSION }, () => Math.random() - 0.5);
  const length = Math.hypot(...numbers);
  // Embeddings have single precision, which gives them many digits as text.
  return Array.from(Float32Array.from(numbers, (value) => value / length));
}
