import { DAY_MS } from './durations.js';

/**
 * Times that were written down, perhaps while the clock was wrong. One that lies ahead says nothing; whatever chooses or
 * deletes by time goes through here, so that what was just made is never taken for old.
 */
type Clock = { now(): number };

/** Records of the same moment are numbered on by milliseconds. */
const TOLERANCE_MS = 1000;
const MIN_AGE_OF_WITNESS_MS = (20 / 24) * DAY_MS;

/** In milliseconds; undefined for a time to come and for what is no time. */
export function toPastTime(time: string | null | undefined, clock: Clock = Date): number | undefined {
  const timeMs = Date.parse(time ?? '');
  return timeMs <= clock.now() ? timeMs : undefined;
}

export function isAhead(timeMs: number, nowMs: number): boolean {
  return timeMs > nowMs + TOLERANCE_MS;
}

/** Whether this was noted within the last while. What was noted as far ahead as that tells nothing of today. */
export function isRecent(timeMs: number, windowMs: number, nowMs: number): boolean {
  return Math.abs(nowMs - timeMs) < windowMs;
}

/**
 * Whether this has come since the work on it was last done. A time to come waits until it is there: else the same records
 * would be new, and paid for, at every run until then.
 */
export function isNewSince(timeMs: number, sinceMs: number, nowMs: number): boolean {
  return timeMs > sinceMs && !isAhead(timeMs, nowMs);
}

/** For sorting with the latest last. Times to come count as the oldest. */
export function compareAges(oneMs: number, otherMs: number, nowMs: number): number {
  return Number(isAhead(otherMs, nowMs)) - Number(isAhead(oneMs, nowMs)) || oneMs - otherMs;
}

export function orderByAge<T>(records: readonly T[], timeOf: (record: T) => number, nowMs: number): T[] {
  return records.toSorted((one, other) => compareAges(timeOf(one), timeOf(other), nowMs));
}

/**
 * The time before which records are older than they may get. One start with a clock that is a year ahead would make all of
 * them old, so they have to be that by the time of an earlier day as well, which `knownTimes` tell. Without one, none is.
 */
export function findOldestKept(maxAgeMs: number, knownTimes: Iterable<number>, nowMs: number): number {
  let witnessMs = Number.NEGATIVE_INFINITY;
  for (const timeMs of knownTimes) {
    if (timeMs <= nowMs - MIN_AGE_OF_WITNESS_MS && timeMs > witnessMs) witnessMs = timeMs;
  }
  return witnessMs - maxAgeMs;
}
