/*
 * Pins down how cron expressions are put into words, refused, expanded into sets of numbers and
 * matched against local time. Wording and checking are tested apart because `describeCron` never
 * validates: it turns `75 25 * * *` into a time that `parseCron` would refuse. The matching tests
 * feed the parsed sets to `matchesCron`, first over the days of one month, then minute by minute
 * through two nights of clock change.
 */
import { expect, test, vi } from 'vitest';
import { describeCron, matchesCron, parseCron, validateCron } from './cron-match.js';

test.each([
  ['0 6 * * *', 'Daily at 06:00'],
  ['30 7 * * 1-5', 'Weekdays at 07:30'],
  [' */10  * * * * ', 'Every 10 minutes'],
  ['0 */3 * * *', 'Every 3 hours'],
  ['5 * * * *', 'Hourly at :05'],
  ['75 25 * * *', 'Daily at 25:75'],
  ['0 9 1 * *', 'Monthly on day 1 at 09:00'],
  ['0 7 * * 1,4', 'Mondays, Thursdays at 07:00'],
  ['0 9 1 * 1', '0 9 1 * 1'],
  ['0 9 1 6 *', '0 9 1 6 *'],
  ['yearly', 'yearly'],
])('%s reads "%s"', (expression, words) => {
  expect(describeCron(expression)).toBe(words);
});

// A range does not wrap past its end: in `22-2` both hours exist, but the low bound exceeds the
// high one.
test.each([
  [undefined, 'cron expression must be a string'],
  ['', 'cron expression must have 5 fields (minute hour dom month dow), got 1'],
  ['0 6 * *', 'cron expression must have 5 fields (minute hour dom month dow), got 4'],
  ['1,60 * * * *', 'cron field value out of range [0-59]: 60'],
  ['* * * * 7', 'cron field value out of range [0-6]: 7'],
  ['0 22-2 * * *', 'cron field value out of range [0-23]: 22-2'],
  ['*/0 * * * *', 'invalid step in cron field: */0'],
  ['0 6 * JAN *', 'invalid value in cron field: JAN'],
  ['1-x * * * *', 'invalid range in cron field: 1-x'],
])('%j is refused: %s', (expression, error) => {
  expect(validateCron(expression)).toEqual({ valid: false, error });
});

// Steps count from the low bound, and the set keeps the order of the pieces, so 5 comes last. A
// lone comma leaves no pieces, hence an empty set that matches nothing.
test.each([
  ['*/15', [0, 15, 30, 45]],
  ['0-30/10,5', [0, 10, 20, 30, 5]],
  ['5/10', [5]],
  [',', []],
])('the minutes %s are %j', (minutes, expected) => {
  expect([...parseCron(`${minutes} * * * *`).minute]).toEqual(expected);
});

// The 1st of June 2026 is a Monday.
test.each([
  ['0 9 1 * 1', [1, 8, 15, 22, 29]],
  ['0 9 2 * 1', [1, 2, 8, 15, 22, 29]],
  ['0 9 1-31 * 1', [1, 8, 15, 22, 29]],
  ['0 9 */10 * 0-6', [1, 11, 21]],
  ['0 9 * 7 *', []],
  ['0 10 * * *', []],
])('%s is due at nine in June on the days %j', (expression, expected) => {
  const cron = parseCron(expression);
  const days = Array.from({ length: 30 }, (_, index) => index + 1);
  // Months count from 0 here, so 5 is June.
  expect(days.filter((day) => matchesCron(cron, new Date(2026, 5, day, 9)))).toEqual(expected);
});

// In New York, 2:00 to 3:00 is passed over on 8 March 2026, and 1:00 to 2:00 comes twice on 1 November.
test.each([
  ['30 2 * * *', '2026-03-08', ['07:30']],
  ['30 3 * * *', '2026-03-08', ['07:30']],
  ['30 1 * * *', '2026-11-01', ['05:30']],
  ['0 0-2 * * *', '2026-11-01', ['04:00', '05:00', '07:00']],
  ['30 * * * *', '2026-11-01', ['04:30', '05:30', '06:30', '07:30']],
])('%s is due in the night of %s at %j in Greenwich', (expression, day, times) => {
  vi.stubEnv('TZ', 'America/New_York');
  const cron = parseCron(expression);
  // These four hours, from 04:00 UTC, take in both changes, at 07:00 UTC in March and 06:00 UTC in
  // November.
  const minutes = Array.from(
    { length: 4 * 60 },
    (_, minute) => Date.parse(`${day}T04:00Z`) + minute * 60_000,
  );
  const due = minutes.filter((minute) => matchesCron(cron, new Date(minute)));
  expect(due.map((minute) => new Date(minute).toISOString().slice(11, 16))).toEqual(times);
  vi.unstubAllEnvs();
});
