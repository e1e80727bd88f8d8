import { expect, test, vi } from 'vitest';
import { createCredentialStore } from './credential-store.js';

/** A keyring that the user can lock, and that another account does not share. */
function createKeyring() {
  let secret: number[] | null = null;
  const keyring = {
    isLocked: false,
    createEntry: vi.fn(() => {
      if (keyring.isLocked) throw new Error('NoStorageAccess');
      return {
        getSecret: () => secret,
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

test('is not there while the keyring is locked, and comes back with it', () => {
  const keyring = createKeyring();
  const store = createCredentialStore({ isReady: () => true, createEntry: () => keyring.createEntry() });
  keyring.isLocked = true;
  expect(store.isAvailable()).toBe(false);
  expect(() => store.seal('secret')).toThrow('NoStorageAccess');
  keyring.isLocked = false;
  expect(store.isAvailable()).toBe(true);
});

test('leaves the keyring alone before the desktop is ready', () => {
  const { createEntry } = createKeyring();
  expect(createCredentialStore({ isReady: () => false, createEntry }).isAvailable()).toBe(false);
  expect(createEntry).not.toHaveBeenCalled();
});
