import { setImmediate, setTimeout as wait } from 'node:timers/promises';

const SLICE_MS = 4;
/** So many are sorted within a slice. */
const RUN_LENGTH = 2000;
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

/** Like `toSorted`, for the same lists. */
export async function sortInSlices<Item>(
  items: readonly Item[],
  compare: (a: Item, b: Item) => number,
): Promise<Item[]> {
  const slices = createWorkSlices();
  let runs: Item[][] = [];
  for (let start = 0; start < items.length; start += RUN_LENGTH) {
    if (slices.isOver()) await slices.next();
    runs.push(items.slice(start, start + RUN_LENGTH).sort(compare));
  }
  while (runs.length > 1) {
    const longer: Item[][] = [];
    for (let place = 0; place < runs.length; place += 2) {
      longer.push(await merge(runs[place]!, runs[place + 1] ?? [], compare, slices));
    }
    runs = longer;
  }
  return runs[0] ?? [];
}

async function merge<Item>(
  first: Item[],
  second: Item[],
  compare: (a: Item, b: Item) => number,
  slices: WorkSlices,
): Promise<Item[]> {
  const merged: Item[] = [];
  let [place, otherPlace] = [0, 0];
  while (place < first.length && otherPlace < second.length) {
    if (merged.length % RUN_LENGTH === 0 && slices.isOver()) await slices.next();
    // Equal ones stay in their order.
    merged.push(compare(first[place]!, second[otherPlace]!) <= 0 ? first[place++]! : second[otherPlace++]!);
  }
  return merged.concat(first.slice(place), second.slice(otherPlace));
}
