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
