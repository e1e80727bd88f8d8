import type { EventPrecision } from '#shared/profile/timeline.js';

const MONTHS = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
];

/** When something happened, as exactly as it is known: "1999", "May 2020" or "May 3, 2020". */
export function formatEventDate(date: string | null, precision: string | null): string {
  if (!date || !precision) return 'Unknown date';
  const { year, month, day } = readParts(date);
  const monthName = MONTHS[Number(month) - 1];
  if (precision === 'year' && !month) return year;
  if (precision === 'year' || !monthName) return date;
  if (precision === 'month' || !day) return `${monthName} ${year}`;
  return `${monthName} ${Number(day)}, ${year}`;
}

/** The month of a moment on the axis, which may lie before the first of all years. */
export function formatMonthOf(time: number): string {
  const date = new Date(time);
  return `${MONTHS[date.getUTCMonth()]} ${date.getUTCFullYear()}`;
}

/** The same for narrow lists: "Mar 7, 2019". */
export function formatTimelineShortDate(date: string | null, precision: EventPrecision): string {
  const { year, month = '', day } = readParts(date ?? '');
  if (!year || precision === 'year') return year;
  const monthName = MONTHS[Number(month) - 1]?.slice(0, 3) ?? month;
  return precision === 'month' ? `${monthName} ${year}` : `${monthName} ${Number(day)}, ${year}`;
}

/** Stored years have four digits, and nobody writes "Christmas 0800". */
function readParts(date: string): { year: string; month?: string; day?: string } {
  const [year = '', month, day] = date.split('-');
  return { year: year.replace(/^0+(?=\d)/, ''), month, day };
}
