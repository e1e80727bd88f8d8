import { type Clock, systemClock } from '#base/clock/clock.js';
import { HOUR_MS } from '#shared/values/durations.js';
import type { CredentialStore } from '../desktop-shell.js';
import { askKeyring } from './ask-keyring.js';
import { openSealed, sealText } from './sealing.js';

/** A locked keyring asks the user for a password each time, who may have sent it away: so the pauses grow. */
const FIRST_PAUSE_MS = 60_000;
const LONGEST_PAUSE_MS = 8 * HOUR_MS;

type Options = { askForKey?: typeof askKeyring; clock?: Clock };

/** Seals texts under a key that the system's keyring keeps for this user account. */
export function createCredentialStore({
  askForKey = askKeyring,
  clock = systemClock,
}: Options = {}): CredentialStore {
  let key: Buffer | null = null;
  let hasAnswered = false;
  let lastQuestion = Promise.resolve();
  let pauseMs = FIRST_PAUSE_MS;
  let nextQuestionMs = 0;

  async function ask(mayCreateKey: boolean): Promise<void> {
    nextQuestionMs = Number.POSITIVE_INFINITY;
    try {
      key = await askForKey({ mayCreateKey });
    } catch {
      // The user may unlock it later.
    }
    hasAnswered = true;
    nextQuestionMs = clock.now() + pauseMs;
    pauseMs = Math.min(2 * pauseMs, LONGEST_PAUSE_MS);
  }

  function unlock({ mayCreateKey }: { mayCreateKey: boolean }): Promise<void> {
    // At once: whoever opens several secrets in a row would ask the user as many times.
    nextQuestionMs = Number.POSITIVE_INFINITY;
    lastQuestion = lastQuestion.then(() => (key ? undefined : ask(mayCreateKey)));
    return lastQuestion;
  }

  function requireKey(): Buffer {
    if (!key) throw new Error('The credential store holds no key for this value');
    return key;
  }

  return {
    unlock,
    hasAnswered: () => hasAnswered,
    isAvailable(options) {
      if (!key && clock.now() >= nextQuestionMs) void unlock(options);
      return key !== null;
    },
    seal: (text) => sealText(requireKey(), text),
    open: (sealed) => openSealed(requireKey(), sealed),
  };
}
