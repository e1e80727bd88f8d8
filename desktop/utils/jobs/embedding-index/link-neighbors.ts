/*
 * Compares a memo's vector with those of all comparable memories, keeps the best above a
 * threshold, and stores each link as a memory of its own, of type `related_edge`. The links are
 * written one after another, best first.
 */
import { createWorkSlices } from '#base/processes/work-slices.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { StoredEntry } from '#store/records/memory-entry.js';

export type EmbeddedMemory = { id: string; vector: ArrayLike<number> };

const MIN_SIMILARITY = 0.55;

/** Links a memo with the embedded memories that are most like it. */
export async function linkNeighbors(options: {
  memo: EmbeddedMemory;
  comparable: readonly EmbeddedMemory[];
  memories: readonly StoredEntry[];
  maxNeighbors: number;
  memoryManager: Pick<MemoryManager, 'addMemory'>;
}): Promise<void> {
  const { memo, comparable, memories, maxNeighbors, memoryManager } = options;
  // The list is cut to `maxNeighbors` before the entries are looked up, so a neighbor that is
  // skipped below is not replaced by the next best.
  for (const { id, score } of await findNeighbors(memo, comparable, maxNeighbors)) {
    const neighbor = memories.find((entry) => entry.id === id);
    if (!neighbor || neighbor.type === 'related_edge') continue;
    const reason = 'semantic_neighbor';
    // Rounded to three decimals: 0.87654 becomes 0.877.
    const link = { fromId: memo.id, toId: id, reason, score: Math.round(score * 1000) / 1000 };
    await memoryManager
      .addMemory({
        type: 'related_edge',
        content: JSON.stringify(link),
        tags: ['related', 'semantic'],
        timestamp: new Date().toISOString(),
      })
      // The memo is found without its links as well.
      .catch(() => {});
  }
}

async function findNeighbors(memo: EmbeddedMemory, comparable: readonly EmbeddedMemory[], maxCount: number) {
  const found: { id: string; score: number }[] = [];
  const slices = createWorkSlices();
  for (const { id, vector } of comparable) {
    // The memo may be in the list itself; a score of 0 keeps it below the threshold, so it is not
    // linked with itself.
    const score = id === memo.id ? 0 : cosineSimilarity(memo.vector, vector);
    if (score >= MIN_SIMILARITY) found.push({ id, score });
    if (slices.isOver()) await slices.next();
  }
  return found.sort((a, b) => b.score - a.score).slice(0, maxCount);
}

function cosineSimilarity(a: ArrayLike<number>, b: ArrayLike<number>): number {
  let product = 0;
  let squaresOfA = 0;
  let squaresOfB = 0;
  for (let place = 0; place < Math.min(a.length, b.length); place++) {
    product += a[place]! * b[place]!;
    squaresOfA += a[place]! ** 2;
    squaresOfB += b[place]! ** 2;
  }
  // For [1, 0] and [1, 1] this is 1 / √2, about 0.707. A vector of zeros gives 0 / 0, and the NaN
  // becomes 0, which links nothing.
  return product / Math.sqrt(squaresOfA * squaresOfB) || 0;
}
