import { DAY_MS } from '#shared/values/durations.js';
import { utcTime } from '../event-time.js';
import type { TimelineMarker } from './markers.js';
import { dayNames } from './ticks.js';

/** A decade, year, month or week with more events than could be told apart as dots. */
export type BusyPeriod = { start: number; end: number; name: string; markers: readonly TimelineMarker[] };

type Calendar = {
  /** How wide one such period has to be for the number of its events, in pixels. */
  leastWidth: number;
  startOf: (time: number) => number;
  endOf: (start: number) => number;
  nameOf: (start: number) => string;
};

const monthNames = new Intl.DateTimeFormat('en-US', { month: 'short', timeZone: 'UTC' });

const yearOf = (time: number) => new Date(time).getUTCFullYear();
const monthOf = (time: number) => new Date(time).getUTCMonth() + 1;
const WEEK_MS = 7 * DAY_MS;
/** Days are counted from a Thursday. */
const FIRST_MONDAY = 4 * DAY_MS;

const CALENDARS: readonly Calendar[] = [
  {
    leastWidth: 60,
    startOf: (time) => Math.floor((time - FIRST_MONDAY) / WEEK_MS) * WEEK_MS + FIRST_MONDAY,
    endOf: (start) => start + WEEK_MS,
    nameOf: (start) => `${dayNames.format(start)} – ${dayNames.format(start + WEEK_MS - 1)}`,
  },
  {
    leastWidth: 20,
    startOf: (time) => utcTime(yearOf(time), monthOf(time)),
    endOf: (start) => utcTime(yearOf(start), monthOf(start) + 1),
    nameOf: (start) => monthNames.format(start),
  },
  {
    leastWidth: 20,
    startOf: (time) => utcTime(yearOf(time)),
    endOf: (start) => utcTime(yearOf(start) + 1),
    nameOf: (start) => String(yearOf(start)),
  },
  {
    leastWidth: 0,
    startOf: (time) => utcTime(Math.floor(yearOf(time) / 10) * 10),
    endOf: (start) => utcTime(yearOf(start) + 10),
    nameOf: (start) => `${yearOf(start)}s`,
  },
];

/** So near that each day has room for its own dots. */
const DAY_WIDTH = 48;
/** Dots that lie closer together than this on average cannot be told apart. */
const CLOSEST_DOTS = 8;
/** A year that began yesterday would have no column to be seen, and one event would fill it. */
const LEAST_WIDTH = 16;

/** What to show as one column each, of the shortest periods that `pixelsPerMs` has room for. */
export function findBusyPeriods(
  markers: readonly TimelineMarker[],
  { pixelsPerMs, textScale, now }: { pixelsPerMs: number; textScale: number; now: number },
): BusyPeriod[] {
  if (DAY_MS * pixelsPerMs >= DAY_WIDTH) return [];
  const calendar = CALENDARS.find(({ leastWidth, startOf, endOf }) => {
    const start = startOf(0);
    return (endOf(start) - start) * pixelsPerMs >= leastWidth * textScale;
  })!;
  const periods = new Map<number, TimelineMarker[]>();
  for (const marker of markers) {
    const start = calendar.startOf(marker.time);
    // What is only known to the year did not happen in its middle month.
    if (marker.span[0] < start || marker.span[1] > calendar.endOf(start)) continue;
    const others = periods.get(start);
    if (others) others.push(marker);
    else periods.set(start, [marker]);
  }
  return [...periods].flatMap(([start, all]) => {
    // The years to come would make the last decade look as if little happened in it.
    const seenUntil = Math.max(all.at(-1)!.time, now, start + LEAST_WIDTH / pixelsPerMs);
    const end = Math.min(calendar.endOf(start), seenUntil);
    const most = ((end - start) * pixelsPerMs) / CLOSEST_DOTS;
    const crowded = (['event', 'keystone'] as const).flatMap((kind) => {
      const ofKind = all.filter((marker) => marker.kind === kind);
      return ofKind.length > most ? ofKind : [];
    });
    return crowded.length > 0 ? { start, end, name: calendar.nameOf(start), markers: crowded } : [];
  });
}
