import { DAY_MS } from '#shared/values/durations.js';
export const YEAR_MS = 365 * DAY_MS;

/** The part of time that is in sight, in milliseconds. */
export type TimelineRange = { viewStart: number; viewEnd: number };

/** What the axis has to hold. */
export type Anchors = {
  /** When the first dated thing begins; null where nothing is dated. */
  earliest: number | null;
  /** When the life itself begins, where `earliest` is far away from all others. */
  lifeStart?: number | null;
  latest: number | null;
  birth: number | null;
  now: number;
};

const ZOOM_BASE = 1.0015;
const NARROWEST_MS = 7 * DAY_MS;
const WIDEST_MS = 200 * YEAR_MS;
/** An event is lonely where this much of the whole passes before the next one. It would push the life into a corner. */
const LONELY_SHARE = 0.6;
const MARGIN_SHARE = 0.03;
const NEAR_MARGIN_SHARE = 0.05;
const LEAST_MARGIN_MS = 30 * DAY_MS;

/** The first of these times, which are in order, that is no lonely one before all others. */
export function findLifeStart(times: readonly number[], now: number): number | null {
  const end = Math.max(times.at(-1) ?? now, now);
  const first = times.findIndex((time, index) => {
    const next = times[index + 1];
    return next === undefined || next - time < LONELY_SHARE * (end - time);
  });
  return times[first] ?? null;
}

/** The window that shows a whole life, from birth or the first event to now or the last one. */
export function fitWindow({ earliest, lifeStart, latest, birth, now }: Anchors): TimelineRange {
  const start = birth ?? lifeStart ?? earliest ?? now - 5 * YEAR_MS;
  const end = Math.max(latest ?? now, now);
  const margin = Math.max(MARGIN_SHARE * (end - start), LEAST_MARGIN_MS);
  return { viewStart: start - margin, viewEnd: end + margin };
}

/** Just wide enough to see all from `start` to `end`. */
export function windowAround(start: number, end: number): TimelineRange {
  const span = Math.max((1 + 2 * NEAR_MARGIN_SHARE) * (end - start), NARROWEST_MS);
  const middle = (start + end) / 2;
  return { viewStart: middle - span / 2, viewEnd: middle + span / 2 };
}

/** How far the user can go. */
export function findBounds({ earliest, latest, birth, now }: Anchors): TimelineRange {
  const first = earliest ?? now - 20 * YEAR_MS;
  return {
    viewStart: Math.min(birth ?? first, first) - 10 * YEAR_MS,
    viewEnd: Math.max(latest ?? now, now) + 5 * YEAR_MS,
  };
}

export function clampWindow({ viewStart, viewEnd }: TimelineRange, bounds: TimelineRange): TimelineRange {
  const span = Math.min(viewEnd - viewStart, spanOf(bounds));
  const start = Math.max(Math.min(viewStart, bounds.viewEnd - span), bounds.viewStart);
  return { viewStart: start, viewEnd: start + span };
}

/** Zooms as far as a wheel has turned. What lies at `share` of the width stays where it is. */
export function zoomWindow(
  range: TimelineRange,
  bounds: TimelineRange,
  share: number,
  wheelDelta: number,
): TimelineRange {
  const span = spanOf(range);
  const wanted = span * ZOOM_BASE ** wheelDelta;
  const newSpan = Math.min(Math.max(wanted, NARROWEST_MS), WIDEST_MS);
  const viewStart = range.viewStart + share * (span - newSpan);
  return clampWindow({ viewStart, viewEnd: viewStart + newSpan }, bounds);
}

/** Moves by a share of the width; to the right shows earlier times. */
export function panWindow(range: TimelineRange, bounds: TimelineRange, share: number): TimelineRange {
  const shift = share * spanOf(range);
  return clampWindow({ viewStart: range.viewStart - shift, viewEnd: range.viewEnd - shift }, bounds);
}

export function spanOf({ viewStart, viewEnd }: TimelineRange): number {
  return viewEnd - viewStart;
}
