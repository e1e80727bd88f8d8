import { setImmediate, setTimeout as wait } from 'node:timers/promises';

const SLICE_MS = 4;
export const BACKGROUND_PAUSE_MS = 5;

export type WorkSlices = ReturnType<typeof createWorkSlices>;

/**
 * For long computations: between two slices, the server answers others. An answer takes several turns, and each may have
 * to wait for a slice; what nobody waits for therefore makes a pause, in which whole answers find their place.
 */
export function createWorkSlices({ pauseMs = 0 } = {}) {
  let end = performance.now() + SLICE_MS;

  return {
    isOver: () => performance.now() > end,
    async next(): Promise<void> {
      await (pauseMs > 0 ? wait(pauseMs) : setImmediate());
      end = performance.now() + SLICE_MS;
    },
  };
}

/** Like `filter`, for lists as long as the memories; without a pause where somebody waits for it. */
export async function filterInSlices<Item>(
  items: readonly Item[],
  isWanted: (item: Item) => unknown,
  { pauseMs = BACKGROUND_PAUSE_MS } = {},
): Promise<Item[]> {
  const found: Item[] = [];
  const slices = createWorkSlices({ pauseMs });
  for (const item of items) {
    if (slices.isOver()) await slices.next();
    if (isWanted(item)) found.push(item);
  }
  return found;
}
