import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { rename, rmSync } from '#base/files/rename-and-remove.js';
import { writeFileAtomicSync } from '#base/files/write-atomic.js';
import type { CredentialStore } from '../../../shell/desktop-shell.js';
import { closeFile } from './private-file.js';

const KEY_LENGTH = 32;
const NO_KEY = Buffer.alloc(0);

/**
 * Custody of the key that seals all stored secrets. It belongs in `.local.key.enc`, sealed by the operating system's
 * credential store; where that is not available it lies in `.local.key` and moves as soon as it can. Once a sealed key
 * exists, nothing overwrites it and no new key is made, even while the store refuses to open it: every secret would
 * be lost with it.
 */
export function createMasterKey({
  userDataDir,
  credentials,
}: {
  userDataDir: string;
  credentials: CredentialStore;
}) {
  const plainPath = join(userDataDir, '.local.key');
  const sealedPath = join(userDataDir, '.local.key.enc');
  let cachedKey: Buffer | null = null;
  let hasWarned = false;

  function getLocalKeyPath(): string {
    return plainPath;
  }

  /**
   * Lets the user open the credential store, for which nobody else waits. To be awaited before something is sealed that
   * must not fail because of it.
   */
  async function unlockLocalKey(): Promise<void> {
    if (!cachedKey) await credentials.unlock({ mayCreateKey: !existsSync(sealedPath) });
  }

  /** The same for a start, which has nothing to ask for while no secret is stored. */
  async function unlockStoredKey(): Promise<void> {
    if ([sealedPath, plainPath].some((path) => existsSync(path))) await unlockLocalKey();
  }

  /** Empty while no key can be used. */
  function getOrCreateLocalKey(): Buffer {
    if (cachedKey) return cachedKey;
    try {
      const key = findKey();
      // A key found before the credential store has answered may still have to move there. From then on one key serves to
      // the end, so that what this run seals stays readable in it.
      if (key.length === KEY_LENGTH && credentials.hasAnswered()) cachedKey = key;
      return key;
    } catch {
      return NO_KEY;
    }
  }

  function findKey(): Buffer {
    const hasSealedKey = existsSync(sealedPath);
    const sealedKey =
      hasSealedKey && credentials.isAvailable({ mayCreateKey: false }) ? readSealedKey() : null;
    if (sealedKey) {
      removeIdenticalPlainKey(sealedKey);
      return sealedKey;
    }
    if (existsSync(plainPath)) {
      const key = readFileSync(plainPath);
      if (key.length === KEY_LENGTH && !hasSealedKey && sealWithProof(key)) removePlainKey();
      else closePlainKeyToOthers();
      return key;
    }
    if (hasSealedKey) {
      if (credentials.hasAnswered())
        warnOnce('The sealed master key cannot be read at the moment; no new key is made');
      return NO_KEY;
    }
    return createKey();
  }

  /**
   * Lets a new key be made where the old one does not open. The old file stays under another name: should the credential
   * store open it again, it opens the secrets that were sealed with it. Does nothing while there is a key to use.
   */
  async function setLocalKeyAside(): Promise<void> {
    await unlockLocalKey();
    if (getOrCreateLocalKey().length === KEY_LENGTH) return;
    const ending = `.unreadable-${new Date().toISOString().replaceAll(/[:.]/g, '-')}`;
    for (const path of [sealedPath, plainPath]) if (existsSync(path)) await rename(path, path + ending);
    await unlockLocalKey();
  }

  function createKey(): Buffer {
    const key = randomBytes(KEY_LENGTH);
    mkdirSync(userDataDir, { recursive: true });
    if (!sealWithProof(key)) {
      writeFileAtomicSync(plainPath, key, { mode: 0o600 });
      closePlainKeyToOthers();
    }
    return key;
  }

  function readSealedKey(): Buffer | null {
    try {
      const key = Buffer.from(credentials.open(readFileSync(sealedPath)), 'hex');
      return key.length === KEY_LENGTH ? key : null;
    } catch {
      return null;
    }
  }

  /** Only while there is no sealed key. True once the sealed copy has been read back and found identical. */
  function sealWithProof(key: Buffer): boolean {
    if (!credentials.isAvailable({ mayCreateKey: true })) return false;
    try {
      writeFileAtomicSync(sealedPath, credentials.seal(key.toString('hex')), { mode: 0o600 });
      return readSealedKey()?.equals(key) ?? false;
    } catch {
      return false;
    }
  }

  function removeIdenticalPlainKey(sealedKey: Buffer): void {
    if (!existsSync(plainPath)) return;
    try {
      if (readFileSync(plainPath).equals(sealedKey)) removePlainKey();
      else
        warnOnce('.local.key differs from the sealed master key; both are kept, as secrets may need either');
    } catch {
      // The sealed key serves; the next start tries again.
    }
  }

  function removePlainKey(): void {
    try {
      rmSync(plainPath, { force: true });
    } catch {
      // The next start finds both files with the same key and tries again.
    }
  }

  /** Earlier versions wrote it with the rights of any other file, and Windows knows no modes. */
  function closePlainKeyToOthers(): void {
    // Where that fails, the key serves all the same: its folder belongs to the user.
    closeFile(plainPath).catch(() => {});
  }

  function warnOnce(message: string): void {
    if (!hasWarned) console.warn(message);
    hasWarned = true;
  }

  return { getLocalKeyPath, getOrCreateLocalKey, unlockLocalKey, unlockStoredKey, setLocalKeyAside };
}
