/**
 * Browsers open six connections to a server, for all windows together. Two are kept for everything else: with an answer
 * on each of them, nothing could be saved until one ends.
 */
const SLOTS = ['stream-1', 'stream-2', 'stream-3', 'stream-4'];
const NOTICED_MS = 100;

type SlotOptions = {
  /** Gives the waiting up. */
  signal?: AbortSignal;
  /** Told when the wait begins, if there is one, and when it is over. */
  onWait?: (isWaiting: boolean) => void;
};

/** Does what reads an answer while that is written, once it may: the others belong to this or to any other window. */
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

/** Where the reading ends elsewhere than it begins. What this returns gives the slot back, however often it is called. */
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
        // Two may come free at the same moment.
        if (waiting.signal.aborted) return;
        waiting.abort();
        return new Promise<void>((leave) => resolve(leave));
      };
      // Rejects when it is not waited for any longer.
      locks.request(slot, { signal: waiting.signal }, hold).catch(() => {});
    }
  });
}
