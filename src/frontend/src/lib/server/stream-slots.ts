/**
 * Browsers open six connections to a server, for all windows together. Two are kept for everything else: with an answer
 * on each of them, nothing could be saved until one ends.
 */
const SLOTS = ['stream-1', 'stream-2', 'stream-3', 'stream-4'];
const NOTICED_MS = 100;

type SlotOptions = {
  /** Ends the wait for a slot. */
  signal?: AbortSignal;
  /** Told when the wait begins, if there is one, and when it is over. */
  onWait?: (isWaiting: boolean) => void;
};

/** Runs `work`, which reads an answer while a model writes it, as soon as a slot is free. All windows share the slots. */
export async function withStreamSlot<Result>(
  work: () => Promise<Result>,
  options?: SlotOptions,
): Promise<Result> {
  const leave = await takeStreamSlot(options);
  try {
    return await work();
  } finally {
    leave();
  }
}

/**
 * As `withStreamSlot`, for reading that ends elsewhere in the code than it begins. Returns a function that gives the
 * slot back, and does no harm when it is called again.
 */
export async function takeStreamSlot({ signal, onWait }: SlotOptions = {}): Promise<() => void> {
  // Only tests run without a browser, and its limits.
  if (!globalThis.navigator?.locks) return () => {};
  const notice = setTimeout(() => onWait?.(true), NOTICED_MS);
  try {
    return await takeFirstFree(navigator.locks, signal);
  } finally {
    clearTimeout(notice);
    onWait?.(false);
  }
}

/** The browser itself gives back what a closed or crashed window has held. */
function takeFirstFree(locks: LockManager, signal?: AbortSignal): Promise<() => void> {
  return new Promise((resolve, reject) => {
    const waiting = new AbortController();
    signal?.addEventListener('abort', () => {
      waiting.abort();
      reject(signal.reason);
    });
    for (const slot of SLOTS) {
      const hold = () => {
        // Two slots may come free at the same moment, and only the first is taken.
        if (waiting.signal.aborted) return;
        waiting.abort();
        return new Promise<void>((leave) => resolve(leave));
      };
      // The request rejects when nobody waits for this slot any longer.
      locks.request(slot, { signal: waiting.signal }, hold).catch(() => {});
    }
  });
}
