import { setTimeout as delay } from 'node:timers/promises';

const CHECK_EVERY_MS = 200;

/** Tells whether it came to that. */
export async function waitUntil(isDone, patienceMs, checkEveryMs = CHECK_EVERY_MS) {
  const lastCheckMs = Date.now() + patienceMs;
  while (Date.now() < lastCheckMs) {
    if (await isDone()) return true;
    await delay(checkEveryMs);
  }
  return false;
}

/** Assistants give up on a tool after a minute. */
const ANSWER_PATIENCE_MS = 40_000;
/** Each look is a line of the user's log. */
const LOOK_EVERY_MS = 2000;

/**
 * Reads what a model is writing once it has ended, or as it stands after a while. To ask again costs an assistant its whole
 * conversation each time.
 */
export async function readWhenWritten(read, isWriting) {
  let answer;
  await waitUntil(
    async () => {
      answer = await read();
      return !isWriting(answer);
    },
    ANSWER_PATIENCE_MS,
    LOOK_EVERY_MS,
  );
  return answer;
}
