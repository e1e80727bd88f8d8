import { MINUTE_MS } from '#shared/values/durations.js';

/**
 * One form for dates, kept for all of them: making it takes twenty times as long as using it. It is in English, as all that
 * stands around a date, whatever language the computer speaks.
 */
export function createDateFormat(style: Intl.DateTimeFormatOptions): (date: Date) => string {
  // A kept form stays in the time zone in which it was made, while the user may travel on: it gets the time of their clock.
  const format = new Intl.DateTimeFormat('en-US', { ...style, timeZone: 'UTC' });
  return (date) => {
    const clockTime = date.getTime() - date.getTimezoneOffset() * MINUTE_MS;
    return Number.isNaN(clockTime) ? String(date) : format.format(clockTime);
  };
}
