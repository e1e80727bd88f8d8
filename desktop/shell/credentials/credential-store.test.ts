/*
 * Runs the credential store against a keyring in memory that can be locked or can pretend to be
 * empty. Several stores opened on one such keyring stand for several runs of the application, and
 * a second keyring for another account. A test clock makes the growing pauses between questions
 * pass at once.
 */
import { randomBytes } from 'node:crypto';
import { expect, test, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { createCredentialStore } from './credential-store.js';

/** A keyring that the user can lock, and that another account does not share. */
function createKeyring() {
  let key: Buffer | null = null;
  const keyring = {
    isLocked: false,
    seemsEmpty: false,
    askForKey: vi.fn(async ({ mayCreateKey }: { mayCreateKey: boolean }) => {
      if (keyring.isLocked) throw new Error('NoStorageAccess');
      if (keyring.seemsEmpty) return null;
      if (mayCreateKey) key ??= randomBytes(32);
      return key;
    }),
  };
  return keyring;
}

async function open({ askForKey }: ReturnType<typeof createKeyring>, mayCreateKey = false) {
  const store = createCredentialStore({ askForKey });
  // Resolves even when the keyring refuses or has no key; the store then throws only on `seal` or
  // `open`.
  await store.unlock({ mayCreateKey });
  return store;
}

test('opens what another run of the application sealed, but nothing sealed elsewhere', async () => {
  const mine = createKeyring();
  const sealed = (await open(mine, true)).seal('secret');
  expect(sealed.toString('latin1')).not.toContain('secret');
  expect((await open(mine)).open(sealed)).toBe('secret');

  const elsewhere = await open(createKeyring(), true);
  expect(() => elsewhere.open(sealed)).toThrow();
});

test('while the user has not answered, nobody waits; who sends the question away is asked less and less', async () => {
  const keyring = createKeyring();
  const clock = createTestClock();
  const store = createCredentialStore({ askForKey: keyring.askForKey, clock });
  const isAvailable = () => store.isAvailable({ mayCreateKey: true });
  keyring.isLocked = true;
  // The first call starts a question in the background; the second finds it pending and starts no
  // other.
  expect([isAvailable(), isAvailable(), store.hasAnswered()]).toEqual([false, false, false]);
  await vi.waitFor(() => expect(store.hasAnswered()).toBe(true));
  await clock.advance(1000);
  expect(keyring.askForKey).toHaveBeenCalledTimes(1);
  for (let minute = 1; minute <= 60; minute++) {
    await clock.advance(60_000);
    isAvailable();
  }
  // The pauses double: 1, 2, 4, 8 and 16 minutes add up to 31, and the next, of 32, leads past the
  // hour. So five questions follow the first.
  expect(keyring.askForKey).toHaveBeenCalledTimes(6);

  keyring.isLocked = false;
  // An explicit `unlock` does not wait for the pause to end, as `isAvailable` would.
  await store.unlock({ mayCreateKey: true });
  expect(isAvailable()).toBe(true);
});

test('a keyring that seems empty for a while keeps its key', async () => {
  const keyring = createKeyring();
  const sealed = (await open(keyring, true)).seal('secret');
  keyring.seemsEmpty = true;
  // No key may be made here, so the store stays without one instead of replacing the key that
  // sealed the value.
  const nextRun = await open(keyring);
  expect(() => nextRun.open(sealed)).toThrow();
  keyring.seemsEmpty = false;
  await nextRun.unlock({ mayCreateKey: false });
  expect(nextRun.open(sealed)).toBe('secret');
});
