import { rm } from 'node:fs/promises';
import { readIfPresent } from '../../../../src/backend/base/files/json-file.js';
import { fileQueue } from '../../../../src/backend/base/files/work-queue.js';
import { writeFileAtomic } from '../../../../src/backend/base/files/write-atomic.js';
import { isRecord, textOf } from '../../../../src/shared/unknown-values.js';
import type { LocalEncryption } from '../../system/encryption/local-encryption.js';

/** The profile's account on X. It is connected as long as it has an access token. */
export type TwitterConnection = {
  /** Without the at sign. */
  username: string | null;
  userId: string | null;
  profileImageUrl: string | null;
  /** ISO 8601; of the last import that came to its end. */
  lastSyncAt: string | null;
  totalImported: number;
  clientId?: string;
  accessToken?: string;
  refreshToken?: string | null;
  /** In milliseconds since 1970. */
  expiresAt?: number;
  /** Separated by blanks. */
  scope?: string;
};

const PUBLIC_FIELDS = ['username', 'userId', 'profileImageUrl', 'lastSyncAt', 'totalImported'];

/** The file in which the account is readable and everything else is sealed. */
export function createConnectionFile(path: string, { encryptLocal, decryptLocal }: LocalEncryption) {
  /** Null when there is none that can be read. Without the sealed part, the account counts as not connected. */
  async function read(): Promise<TwitterConnection | null> {
    try {
      const stored: unknown = JSON.parse((await readIfPresent(path)) ?? 'null');
      if (!isRecord(stored)) return null;
      const secrets = decryptLocal(textOf(stored.cipher));
      // Only `write` below makes such files.
      return { ...(stored.public as TwitterConnection), ...(secrets && JSON.parse(secrets)) };
    } catch {
      return null;
    }
  }

  async function write(connection: TwitterConnection): Promise<void> {
    const fields = Object.entries(connection);
    const isPublic = ([name]: [string, unknown]) => PUBLIC_FIELDS.includes(name);
    const content = {
      public: Object.fromEntries(fields.filter(isPublic)),
      cipher: encryptLocal(JSON.stringify(Object.fromEntries(fields.filter((field) => !isPublic(field))))),
    };
    await writeFileAtomic(path, JSON.stringify(content, null, 2), { mode: 0o600 });
  }

  return {
    read,
    write: (connection: TwitterConnection) => fileQueue.run(path, () => write(connection)),
    /**
     * Changes the connection as it is now, with no other change in between, and answers what is stored then. Nothing is
     * written when `change` answers null, nor when there is no connection any more or its secrets do not open: they would
     * be lost.
     */
    update: (change: (connection: TwitterConnection) => TwitterConnection | null) =>
      fileQueue.run(path, async () => {
        const present = await read();
        const changed = present?.accessToken ? change(present) : null;
        if (changed) await write(changed);
        return changed ?? present;
      }),
    remove: () => fileQueue.run(path, () => rm(path, { force: true })),
  };
}
