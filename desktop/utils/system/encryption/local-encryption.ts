import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { CredentialStore } from '../../../shell/desktop-shell.js';
import { createMasterKey } from './master-key.js';

/** What services need that keep secrets on disk. */
export type LocalEncryption = { encryptLocal(value: string): string; decryptLocal(value: string): string };

/** The master key does not open, so nothing can be sealed until it does or the user lets a new one take its place. */
export class LocalKeyUnusable extends Error {}

const SEALED_PREFIX = 'v1:';
const CIPHER = 'aes-256-gcm';
// Without it the cipher also accepts a tag cut down to four bytes, which can be guessed.
const TAG = { authTagLength: 16 };

// Every stored secret fails for the same reason, in every instance: one warning says it all.
let hasWarnedOfUnopenableValue = false;

/**
 * Seals secrets as `v1:<iv>:<ciphertext>:<tag>` under the master key of this machine and account. Until the credential store
 * is open, only a key in the plain key file serves.
 */
export function createEncryptionUtils(options: { userDataDir: string; credentials: CredentialStore }) {
  const { getOrCreateLocalKey, ...masterKey } = createMasterKey(options);

  /** Throws rather than return plaintext. Seals a sealed value again: `isSealedValue` tells them apart. */
  function encryptLocal(value: string | number | boolean): string {
    const key = getOrCreateLocalKey();
    if (key.length === 0) {
      throw new LocalKeyUnusable(
        'Local encryption unavailable (could not create or read the local key) — refusing to store this value unencrypted.',
      );
    }
    try {
      const iv = randomBytes(12);
      const cipher = createCipheriv(CIPHER, key, iv, TAG);
      const ciphertext = Buffer.concat([cipher.update(String(value), 'utf8'), cipher.final()]);
      return (
        SEALED_PREFIX + [iv, ciphertext, cipher.getAuthTag()].map((part) => part.toString('base64')).join(':')
      );
    } catch (error) {
      throw new LocalKeyUnusable(
        `Local encryption failed (${errorMessage(error)}) — refusing to store this value unencrypted.`,
      );
    }
  }

  /** Empty when a sealed value does not open; what is not sealed comes back as it is. */
  function decryptLocal(value: string): string {
    if (!isSealedValue(value)) return value;
    try {
      const [iv, ciphertext, tag] = value
        .split(':')
        .slice(1)
        .map((part) => Buffer.from(part, 'base64'));
      const decipher = createDecipheriv(CIPHER, getOrCreateLocalKey(), iv!, TAG);
      decipher.setAuthTag(tag!);
      return Buffer.concat([decipher.update(ciphertext!), decipher.final()]).toString('utf8');
    } catch (error) {
      if (!hasWarnedOfUnopenableValue) {
        hasWarnedOfUnopenableValue = true;
        console.warn(
          `A stored secret cannot be opened (${errorMessage(error)}); its master key is in .local.key or .local.key.enc`,
        );
      }
      return '';
    }
  }

  return { ...masterKey, getOrCreateLocalKey, encryptLocal, decryptLocal };
}

export function isSealedValue(value: unknown): boolean {
  return typeof value === 'string' && value.startsWith(SEALED_PREFIX);
}
