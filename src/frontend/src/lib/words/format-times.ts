import { DAY_MS, MINUTE_MS } from '#shared/values/durations.js';
import { localDay, toDate } from '#shared/values/local-day.js';
import { createDateFormat } from './create-date-format.js';

/** The hour always has two digits, so that times below each other line up. */
const CLOCK = { hour: '2-digit', minute: '2-digit' } as const;
const DAY_AND_CLOCK = { month: 'short', day: 'numeric', ...CLOCK } as const;

const asDay = createDateFormat({ dateStyle: 'medium' });
const asMoment = createDateFormat({ ...DAY_AND_CLOCK, year: 'numeric' });
const asClock = createDateFormat(CLOCK);
const asScheduleTime = createDateFormat({ ...DAY_AND_CLOCK, weekday: 'short' });
const asListTime = createDateFormat(DAY_AND_CLOCK);
const asMonth = createDateFormat({ month: 'long' });
const asMonthOfYear = createDateFormat({ month: 'long', year: 'numeric' });
const asShortMonth = createDateFormat({ month: 'short', year: 'numeric' });
const asWeekday = createDateFormat({ weekday: 'short', month: 'short', day: 'numeric' });

/** A day, as everywhere: "Nov 2, 2026". What is no time stays as it is. */
export function formatDay(time: string | number | null | undefined): string {
  return format(time, asDay);
}

/** A moment, as everywhere: "Nov 2, 2026, 06:05 AM". */
export function formatMoment(time: string | number | null | undefined): string {
  return format(time, asMoment);
}

/** "06:05 AM", for what happened today. */
export function formatClock(time: string | number | null | undefined): string {
  return format(time, asClock);
}

/** "06:05 AM", and for another day than today "Jun 1, 06:05 AM". */
export function formatRecent(time: string | null | undefined): string {
  const day = new Date(timeOf(time)).toDateString();
  return day === new Date().toDateString() ? formatClock(time) : formatListTime(time);
}

function format(time: string | number | null | undefined, write: (date: Date) => string): string {
  const date = toDate(time);
  return Number.isNaN(date.getTime()) ? String(time ?? '') : write(date);
}

/** How long ago a backup was made: "never", "5 min ago" or "2 days ago". */
export function formatBackupTime(time: string | null | undefined): string {
  const minutes = Math.round((Date.now() - timeOf(time)) / MINUTE_MS);
  if (Number.isNaN(minutes)) return 'never';
  if (minutes < 1) return 'just now';
  if (minutes < 60) return `${minutes} min ago`;
  const hours = Math.round(minutes / 60);
  if (hours < 24) return `${hours} ${hours === 1 ? 'hour' : 'hours'} ago`;
  const days = Math.round(hours / 24);
  return `${days} ${days === 1 ? 'day' : 'days'} ago`;
}

/** When something planned will happen, such as "Mon, Jun 1, 06:00 AM"; a dash without a time. */
export function formatScheduleTime(time: string | null | undefined): string {
  const date = new Date(timeOf(time));
  if (Number.isNaN(date.getTime())) return '—';
  return asScheduleTime(date);
}

/** How long ago something was, as short as it gets: "5m ago". Nothing without a time. */
export function formatAgo(time: string | null | undefined): string {
  const minutes = Math.floor((Date.now() - timeOf(time)) / MINUTE_MS);
  if (Number.isNaN(minutes)) return '';
  if (minutes < 1) return 'just now';
  if (minutes < 60) return `${minutes}m ago`;
  return minutes < 24 * 60 ? `${Math.floor(minutes / 60)}h ago` : `${Math.floor(minutes / (24 * 60))}d ago`;
}

/** How long ago something was that is kept for long: "2mo ago", however many months that is. */
export function formatDigestAge(time: string | null | undefined): string {
  const days = Math.floor((Date.now() - timeOf(time)) / DAY_MS);
  return days < 30 || Number.isNaN(days) ? formatAgo(time) : `${Math.floor(days / 30)}mo ago`;
}

/** How long ago something was that may be years: "5m ago", "3mo ago" or "2y ago"; "never" without a time. */
export function formatRelativeTime(time: string | null | undefined): string {
  const months = Math.floor((Date.now() - timeOf(time)) / (30 * DAY_MS));
  return months < 12
    ? formatDigestAge(time)
    : Number.isNaN(months)
      ? 'never'
      : `${Math.floor(months / 12)}y ago`;
}

/** The moment that a row of a list is from: "Jun 1, 06:00 AM", and of another year "Jun 1, 2019, 06:00 AM". */
export function formatListTime(time: string | null | undefined): string {
  const date = new Date(timeOf(time));
  if (Number.isNaN(date.getTime())) return time ?? '';
  return date.getFullYear() === new Date().getFullYear() ? asListTime(date) : asMoment(date);
}

/** "2026-05" as "May 2026". */
export function formatMonth(month: string): string {
  return format(month, asMonthOfYear);
}

/** "Sep 2026". */
export function formatShortMonth(time: string): string {
  return format(time, asShortMonth);
}

/** The part of the past that a day lies in, as headings of lists name it: "Last week", "May" or "May 2025". */
export function formatPeriod(time: string): string {
  const [day, today] = [toDate(time), new Date()];
  const daysAgo = Math.round((startOf(today) - startOf(day)) / DAY_MS);
  if (daysAgo < 1) return 'Today';
  if (daysAgo === 1) return 'Yesterday';
  // Weeks begin on Monday.
  const weekday = (today.getDay() + 6) % 7;
  if (daysAgo <= weekday) return 'This week';
  if (daysAgo <= weekday + 7) return 'Last week';
  return day.getFullYear() === today.getFullYear() ? asMonth(day) : asMonthOfYear(day);
}

const startOf = (day: Date) => new Date(day.getFullYear(), day.getMonth(), day.getDate()).getTime();

/** "Fri, Dec 25", where the year is plain. */
export function formatWeekday(time: string): string {
  return format(time, asWeekday);
}

/** How old something is, by the days of the calendar: what was said last night is "1d ago" in the morning. */
export function formatAge(time: string | null | undefined): string {
  if (Number.isNaN(timeOf(time))) return '';
  const days = Math.round((Date.parse(localDay(Date.now())) - Date.parse(localDay(timeOf(time)))) / DAY_MS);
  if (days < 1) return 'today';
  if (days < 7) return `${days}d ago`;
  if (days < 60) return `${Math.floor(days / 7)}w ago`;
  return days < 365 ? `${Math.floor(days / 30)}mo ago` : `${Math.floor(days / 365)}y ago`;
}

function timeOf(time: string | null | undefined): number {
  return toDate(time).getTime();
}
