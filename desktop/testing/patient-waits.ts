import { afterEach, beforeAll, beforeEach, expect, vi } from 'vitest';
import { getPatienceMs, startLimit, TEST_LIMIT_MS } from './patience.js';

// Each wait of a test ends before the test does, whatever limits a file sets, and says what it waited for.

const startHookLimit = () => startLimit(TEST_LIMIT_MS);
beforeAll(startHookLimit);
beforeEach(({ task }) => startLimit(task.timeout));
afterEach(startHookLimit);

const { waitFor, waitUntil } = vi;
vi.waitFor = (check, options) => nameWait(check, waitFor(check, bePatient(options)));
vi.waitUntil = (check, options) => nameWait(check, waitUntil(check, bePatient(options)));

const { poll } = expect;
expect.poll = (check, options) => poll(check, bePatient(options));

function bePatient<Options extends object>(options?: Options | number) {
  return { ...(typeof options === 'object' && options), timeout: getPatienceMs() };
}

/** A check that threw has said what is wrong; one that was merely untrue, or never ended, has not. */
async function nameWait<Result>(check: () => unknown, waiting: Promise<Result>): Promise<Result> {
  try {
    return await waiting;
  } catch (error) {
    if (error instanceof Error && error.message.startsWith('Timed out in wait'))
      error.message = `Waited in vain for ${check}`;
    throw error;
  }
}
