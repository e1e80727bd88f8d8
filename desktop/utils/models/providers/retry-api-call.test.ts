import { expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { retryApiCall } from './retry-api-call.js';

/** Makes a call that fails with each of the errors in turn, and tells when it was tried and how it ended. */
async function retry(errors: unknown[], debugLog?: (line: unknown) => void) {
  const times: number[] = [];
  const clock = createTestClock(0);
  const call = async () => {
    times.push(clock.now());
    if (errors.length > 0) throw errors.shift();
    return 'answer';
  };
  const outcome = retryApiCall(call, undefined, undefined, debugLog, clock).catch((error) => error);
  // The first wait begins only after the first failure.
  await new Promise(setImmediate);
  await clock.advance(60_000);
  return { times, outcome: await outcome };
}

test('an overloaded provider is asked five times, with growing waits, and its last error is told', async () => {
  const errors = [1, 2, 3, 4, 5].map((attempt) => Object.assign(new Error(`${attempt}`), { status: 529 }));
  const last = errors[4];
  const log: unknown[] = [];
  const { times, outcome } = await retry(errors, (line) => log.push(line));
  expect(outcome).toBe(last);
  expect(times).toEqual([0, 1000, 3000, 7000, 15_000]);
  expect(log[3]).toBe('🔄 Rate limit hit (attempt 4/5). Retrying in 8000ms...');
});

test.each([
  [new Error('429 Too many requests'), 2],
  [new Error('Model overloaded'), 2],
  [new Error('Rate limit'), 1],
  [{ status: 429 }, 1],
  [new Error('401 Invalid key'), 1],
  [Object.assign(new Error('429 You exceeded your current quota'), { code: 'insufficient_quota' }), 1],
  [null, 1],
])('after %j there are %i attempts', async (error, attempts) => {
  const { times, outcome } = await retry([error]);
  expect(outcome).toBe(attempts === 2 ? 'answer' : error);
  expect(times).toHaveLength(attempts);
});
