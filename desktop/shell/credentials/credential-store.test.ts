import { expect, test, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { createCredentialStore } from './credential-store.js';

/** A keyring that the user can lock, and that another account does not share. */
function createKeyring() {
  let secret: number[] | null = null;
  const keyring = {
    isLocked: false,
    seemsEmpty: false,
    createEntry: vi.fn(() => {
      if (keyring.isLocked) throw new Error('NoStorageAccess');
      return {
        getSecret: () => (keyring.seemsEmpty ? null : secret),
        setSecret: (value: Uint8Array) => {
          secret = [...value];
        },
      };
    }),
  };
  return keyring;
}

test('opens what another run of the application sealed, but nothing sealed elsewhere', () => {
  const isReady = () => true;
  const mine = createKeyring();
  const sealed = createCredentialStore({ isReady, ...mine }).seal('secret');
  expect(sealed.toString('latin1')).not.toContain('secret');
  expect(createCredentialStore({ isReady, ...mine }).open(sealed)).toBe('secret');

  const elsewhere = createCredentialStore({ isReady, ...createKeyring() });
  expect(() => elsewhere.open(sealed)).toThrow();
  elsewhere.seal('something');
  expect(() => elsewhere.open(sealed)).toThrow();
});

test('bothers the user of a locked keyring once a minute, and comes back with it', async () => {
  const keyring = createKeyring();
  const clock = createTestClock();
  const store = createCredentialStore({ isReady: () => true, clock, ...keyring });
  keyring.isLocked = true;
  expect(store.isAvailable()).toBe(false);
  expect(() => store.seal('secret')).toThrow('NoStorageAccess');
  expect(keyring.createEntry).toHaveBeenCalledTimes(1);
  keyring.isLocked = false;
  await clock.advance(60_000);
  expect(store.isAvailable()).toBe(true);
});

test('a keyring that seems empty for a while keeps its key', () => {
  const keyring = createKeyring();
  const sealed = createCredentialStore({ isReady: () => true, ...keyring }).seal('secret');
  const nextRun = createCredentialStore({ isReady: () => true, ...keyring });
  keyring.seemsEmpty = true;
  nextRun.isAvailable();
  expect(() => nextRun.open(sealed)).toThrow();
  keyring.seemsEmpty = false;
  expect(nextRun.open(sealed)).toBe('secret');
});

test('leaves the keyring alone before the desktop is ready', () => {
  const { createEntry } = createKeyring();
  expect(createCredentialStore({ isReady: () => false, createEntry }).isAvailable()).toBe(false);
  expect(createEntry).not.toHaveBeenCalled();
});
