/*
 * Drives an alarm for 07:00 through a night of sleep by adding the slept hours to what a test
 * clock tells, which leaves its timers where they were.
 */
import { expect, test } from 'vitest';
import { createAlarm, findNextTimeOfDay } from './alarm.js';
import { createTestClock } from './clock.js';

const MINUTE = 60_000;

test('a computer that has slept over the hour rings once, when it has its network back', async () => {
  let sleptMs = 0;
  const awake = createTestClock(new Date(2027, 2, 1, 23).getTime());
  const clock = { ...awake, now: () => awake.now() + sleptMs };
  const rings: string[] = [];
  const alarm = createAlarm(clock);
  const set = () =>
    alarm.set(
      (afterMs) => findNextTimeOfDay(7, 0, afterMs),
      () => {
        rings.push(new Date(clock.now()).toTimeString().slice(0, 8));
        set();
      },
    );
  set();
  await awake.advance(10 * MINUTE);
  sleptMs = 10 * 60 * MINUTE;
  // The look at 09:11 finds the ring due but a gap of ten hours since the last look, so it waits
  // another 30 seconds.
  await awake.advance(MINUTE);
  expect(rings).toEqual([]);
  await awake.advance(23 * 60 * MINUTE);
  expect(rings).toEqual(['09:11:30', '07:00:00']);
});
