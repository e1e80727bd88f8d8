/*
 * Checks which due time `findMissedRun` reports, with the clock set to noon on 10 June 2026 and
 * each row's fields laid over one enabled daily task.
 */
import { expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import type { ScheduledTask } from '#shared/plans/scheduled-tasks.js';
import { findMissedRun } from './find-missed-run.js';

// A Wednesday.
const at = (day: number, hour: number, minute = 0) => new Date(2026, 5, day, hour, minute).toISOString();
const clock = createTestClock(Date.parse(at(10, 12)));

// The two minutes of grace explain the 11:59 row: the search starts at 11:58, finds the run of the
// 9th, and that lies before `plannedSince`. Days outside the month roll over, so `at(-300, 0)`
// falls in August 2025.
test.each([
  ['0 7 * * *', {}, at(10, 7)],
  ['0 7 * * *', { lastRunAt: at(9, 7) }, at(10, 7)],
  ['0 7 * * *', { lastRunAt: at(10, 7) }, null],
  ['0 7 * * *', { lastRunAt: at(10, 6, 59), runHistory: [{ finishedAt: at(10, 7, 1) }] }, null],
  ['0 7 * * *', { plannedSince: at(10, 8) }, null],
  // It was given another name.
  ['0 7 * * *', { updatedAt: at(10, 8) }, at(10, 7)],
  // The clock was ahead then.
  ['0 7 * * *', { lastRunAt: at(400, 7) }, at(10, 7)],
  ['0 7 * * *', { effectiveEnabled: false }, null],
  // Just now, it may still be at work.
  ['59 11 * * *', { plannedSince: at(9, 13) }, null],
  ['0 18 * * 5', {}, at(5, 18)],
  ['0 7 1 * *', {}, at(1, 7)],
  ['0 7 24 12 *', { plannedSince: at(-300, 0) }, new Date(2025, 11, 24, 7).toISOString()],
  ['0 7,9 * * *', {}, null],
  ['never', {}, null],
])('%s with %j was missed at %s', (schedule, more, missedAt) => {
  // Planned since the 1st, so a later due time counts as missed unless a row adds something that
  // settles it.
  const planned = { schedule, effectiveEnabled: true, plannedSince: at(1, 0), runHistory: [] };
  const task = { ...planned, ...more } as unknown as ScheduledTask;
  expect(findMissedRun(task, clock)).toBe(missedAt);
});
