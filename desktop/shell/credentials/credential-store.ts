import { randomBytes } from 'node:crypto';
import { createRequire } from 'node:module';
import type { Entry, EntryOptions } from '@napi-rs/keyring';
import { type Clock, systemClock } from '#base/clock/clock.js';
import type { CredentialStore } from '../desktop-shell.js';
import { openSealed, sealText } from './sealing.js';

const SERVICE = 'Kestrelbay';
const ACCOUNT = 'Sealing key';

/** The kernel's keyring, the other choice on Linux, forgets everything when the machine restarts. */
const LASTING_STORE: EntryOptions = { linux: { store: 'secret-service' } };

/**
 * A locked store asks the user for its password at each question, and everything stands still meanwhile. Keys are read
 * many times a minute, so whoever refuses would be asked without end.
 */
const PAUSE_AFTER_REFUSAL_MS = 60_000;

/**
 * Seals texts under a key that the system's credential store keeps for this user account. `createEntry` throws where
 * there is no such store.
 */
export function createCredentialStore({
  isReady,
  createEntry = createKeyringEntry,
  clock = systemClock,
}: {
  isReady: () => boolean;
  createEntry?: () => Pick<Entry, 'getSecret' | 'setSecret'>;
  clock?: Clock;
}): CredentialStore {
  let cachedKey: Buffer | null = null;
  let refusal: { error: unknown; endsAtMs: number } | null = null;

  /** Asked again until it succeeds: the user may unlock the store later. */
  function readKey(): Buffer | null {
    if (cachedKey) return cachedKey;
    if (refusal && clock.now() < refusal.endsAtMs) throw refusal.error;
    try {
      const secret = createEntry().getSecret();
      cachedKey = secret && Buffer.from(secret);
      return cachedKey;
    } catch (error) {
      refusal = { error, endsAtMs: clock.now() + PAUSE_AFTER_REFUSAL_MS };
      throw error;
    }
  }

  function readOrCreateKey(): Buffer {
    const existing = readKey();
    if (existing) return existing;
    createEntry().setSecret(randomBytes(32));
    const stored = readKey();
    if (!stored) throw new Error('The credential store did not keep the key');
    return stored;
  }

  return {
    isAvailable() {
      if (!isReady()) return false;
      try {
        // Makes no key: some stores seem empty while they are locked, and the new one would replace the old.
        readKey();
        return true;
      } catch {
        return false;
      }
    },
    seal: (text) => sealText(readOrCreateKey(), text),
    open(sealed) {
      const key = readKey();
      if (!key) throw new Error('The credential store holds no key for this value');
      return openSealed(key, sealed);
    },
  };
}

function createKeyringEntry(): Entry {
  // Loaded on first use: it is a native module, and a system without it still has an application.
  const keyring: typeof import('@napi-rs/keyring') = createRequire(import.meta.url)('@napi-rs/keyring');
  return new keyring.Entry(SERVICE, ACCOUNT, LASTING_STORE);
}
