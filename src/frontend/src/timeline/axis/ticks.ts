/*
 * Picks marks for the axis by how much time is in sight: days for less than 60 days, months up to
 * five years, then years in steps of 1, 5 or 10. All of them are reckoned in UTC.
 */
import { DAY_MS } from '#shared/values/durations.js';
import { utcTime } from '../event-time.js';
import { spanOf, type TimelineRange, YEAR_MS } from './time-window.js';

/** A mark on the axis. Only major ones have a label. */
type Tick = { time: number; label: string | null };

const LONGEST_WITH_DAYS_MS = 60 * DAY_MS;
/**
 * Ticks stand at midnight UTC. In the zone of a browser west of Greenwich each would be named
 * after the day before.
 */
export const dayNames = new Intl.DateTimeFormat('en-US', { month: 'short', day: 'numeric', timeZone: 'UTC' });

export function axisTicks(range: TimelineRange): Tick[] {
  const years = spanOf(range) / YEAR_MS;
  if (spanOf(range) < LONGEST_WITH_DAYS_MS) return dayTicks(range);
  if (years <= 5) return monthTicks(range);
  if (years <= 20) return yearTicks(range, 1, 5);
  return years <= 80 ? yearTicks(range, 5, 5) : yearTicks(range, 10, 10);
}

/**
 * Starts at a multiple of `step`, so the first tick may lie before the window: 1983 with a step of
 * 5 begins at 1980.
 */
function yearTicks(range: TimelineRange, step: number, labelStep: number): Tick[] {
  const [first, last] = yearsOf(range);
  const ticks: Tick[] = [];
  for (let year = Math.floor(first / step) * step; year <= last; year += step) {
    ticks.push({ time: utcTime(year), label: year % labelStep === 0 ? String(year) : null });
  }
  return ticks;
}

function monthTicks(range: TimelineRange): Tick[] {
  const [first, last] = yearsOf(range);
  const ticks: Tick[] = [];
  for (let year = first; year <= last; year++) {
    for (let month = 1; month <= 12; month++) {
      ticks.push({ time: utcTime(year, month), label: month === 1 ? String(year) : null });
    }
  }
  return ticks.filter(({ time }) => time >= range.viewStart && time <= range.viewEnd);
}

/** Ticks for a time so short that months would show one or none. */
function dayTicks(range: TimelineRange): Tick[] {
  // `day` counts from 1970, not from the edge of the window, so moving leaves the labels on the
  // same dates. 30 days in sight get one every 7 days, 10 days one every 2.
  const labelStep = spanOf(range) > 14 * DAY_MS ? 7 : 2;
  const ticks: Tick[] = [];
  for (let day = Math.ceil(range.viewStart / DAY_MS); day * DAY_MS <= range.viewEnd; day++) {
    ticks.push({ time: day * DAY_MS, label: day % labelStep === 0 ? dayNames.format(day * DAY_MS) : null });
  }
  return ticks;
}

function yearsOf({ viewStart, viewEnd }: TimelineRange): [first: number, last: number] {
  return [new Date(viewStart).getUTCFullYear(), new Date(viewEnd).getUTCFullYear()];
}
