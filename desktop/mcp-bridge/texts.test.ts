import { expect, test, vi } from 'vitest';
import { dayOf } from './texts.js';

test.each([
  ['2027-01-06T23:30:00.000Z', 'Pacific/Auckland', '2027-01-07'],
  ['2027-01-06T03:30:00.000Z', 'America/New_York', '2027-01-05'],
  ['2027-01-06', 'America/New_York', '2027-01-06'],
  ['2027', 'America/New_York', '2027'],
  [undefined, 'UTC', ''],
])('an assistant reads %s in %s as %s', (time, zone, day) => {
  vi.stubEnv('TZ', zone);
  expect(dayOf(time)).toBe(day);
});
