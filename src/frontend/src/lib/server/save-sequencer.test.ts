/*
 * Checks that a failed task neither blocks the next one nor lets it begin early, and that numbers
 * follow the calls.
 */
import { expect, test } from 'vitest';
import { createSaveSequencer } from './save-sequencer.js';

test('tasks run in the order of their calls, also after one that fails', async () => {
  const { run, isCurrent, latest } = createSaveSequencer();
  const events: string[] = [];
  const first = run(async (number) => {
    events.push(`${number} begins`);
    // Gives the second task a chance to overtake, which the order of events would show.
    await Promise.resolve();
    events.push(`${number} fails`);
    throw new Error('The disk is full');
  });
  const second = run(async (number) => {
    events.push(`${number} begins`);
    return isCurrent(number) && !isCurrent(1);
  });
  await expect(first).rejects.toThrow('The disk is full');
  expect(await second).toBe(true);
  expect(events).toEqual(['1 begins', '1 fails', '2 begins']);
  expect(latest()).toBe(2);
});
