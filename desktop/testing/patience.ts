/** A limit catches what hangs. What is merely slow takes many times as long on a busy machine, and must pass. */
const LONGEST_WAIT_MS = 60_000;
/** For a whole test or hook, which may wait several times. */
export const TEST_LIMIT_MS = 3 * LONGEST_WAIT_MS;
/** Enough to tell what was waited for before the test itself runs out of time, which says nothing. */
const LAST_WORDS_MS = 5000;

// Tests may stop the clock.
const now = performance.now.bind(performance);
let limitEndsAt = Number.POSITIVE_INFINITY;

/** Tells how long the test or hook that begins now may take; 0 is for ever, as in a debugger. */
export function startLimit(limitMs: number): void {
  limitEndsAt = now() + (limitMs || Number.POSITIVE_INFINITY);
}

/** How long anything that a test waits for may take from now on: it ends before the test does. */
export function getPatienceMs(): number {
  const leftMs = Math.round(limitEndsAt - now()) - LAST_WORDS_MS;
  return Math.max(1, Math.min(LONGEST_WAIT_MS, leftMs));
}
