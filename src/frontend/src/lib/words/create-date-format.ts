import { MINUTE_MS } from '#shared/values/durations.js';

/**
 * One form for dates, kept for all of them: making it takes twenty times as long as using it. Without a language it is
 * that of the browser.
 */
export function createDateFormat(
  style: Intl.DateTimeFormatOptions,
  language?: string,
): (date: Date) => string {
  // A kept form stays in the time zone in which it was made, while the user may travel on: it gets the time of their clock.
  const format = new Intl.DateTimeFormat(language, { ...style, timeZone: 'UTC' });
  return (date) => {
    const clockTime = date.getTime() - date.getTimezoneOffset() * MINUTE_MS;
    return Number.isNaN(clockTime) ? String(date) : format.format(clockTime);
  };
}
