/** A schedule as people say it: on which days, and at which time. */
export type Rhythm = { days: string; hour: number; minute: number };

/** The last three of the five cron fields. */
export const DAYS = [
  { value: '* * *', label: 'Daily' },
  { value: '* * 1-5', label: 'Weekdays' },
  { value: '* * 1', label: 'Mondays' },
  { value: '* * 2', label: 'Tuesdays' },
  { value: '* * 3', label: 'Wednesdays' },
  { value: '* * 4', label: 'Thursdays' },
  { value: '* * 5', label: 'Fridays' },
  { value: '* * 6', label: 'Saturdays' },
  { value: '* * 0', label: 'Sundays' },
  { value: '* * 1,3,5', label: 'Mondays, Wednesdays, Fridays' },
  { value: '1 * *', label: 'Monthly on day 1' },
];

/** The schedule as a rhythm to choose from; null where it is none of these. */
export function readRhythm(schedule: string): Rhythm | null {
  const [, minute, hour, days] = /^(\d+) (\d+) (.+)$/.exec(schedule.trim()) ?? [];
  const isKnown = DAYS.some(({ value }) => value === days) && Number(hour) < 24 && Number(minute) < 60;
  return isKnown ? { days: days!, hour: Number(hour), minute: Number(minute) } : null;
}

export function writeRhythm({ days, hour, minute }: Rhythm): string {
  return `${minute} ${hour} ${days}`;
}
