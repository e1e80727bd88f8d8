import { setImmediate } from 'node:timers/promises';

const SLICE_MS = 8;

export type WorkSlices = ReturnType<typeof createWorkSlices>;

/** For long computations: between two slices, the server answers others. */
export function createWorkSlices() {
  let end = performance.now() + SLICE_MS;

  return {
    isOver: () => performance.now() > end,
    async next(): Promise<void> {
      await setImmediate();
      end = performance.now() + SLICE_MS;
    },
  };
}

/** Like `filter`, for lists as long as the memories. */
export async function filterInSlices<Item>(
  items: readonly Item[],
  isWanted: (item: Item) => unknown,
): Promise<Item[]> {
  const found: Item[] = [];
  const slices = createWorkSlices();
  for (const item of items) {
    if (slices.isOver()) await slices.next();
    if (isWanted(item)) found.push(item);
  }
  return found;
}
