import { createJsonFile } from '#base/files/json-file.js';
import { isRecord, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import type { LocalEncryption } from '../../system/encryption/local-encryption.js';

/**
 * All tweets up to `newest` have been read, from `oldest` on; without it, from the first one on. Those up to `since` were
 * read before that.
 */
export type ReadTweets = { newest: string; oldest?: string; since?: string };

/** The profile's account on X. It is connected as long as it has an access token. */
export type TwitterConnection = {
  /** Without the at sign. */
  username: string | null;
  userId: string | null;
  profileImageUrl: string | null;
  /** ISO 8601; of the last import that came to its end. */
  lastSyncAt: string | null;
  totalImported: number;
  /** Why the last import has read nothing, also one at night, when nobody was there to see it. */
  problem?: string;
  /** What of the account's tweets was read: X would charge for them again. */
  readTweets?: ReadTweets;
  clientId?: string;
  accessToken?: string;
  refreshToken?: string | null;
  /** In milliseconds since 1970. */
  expiresAt?: number;
  /** Separated by blanks. */
  scope?: string;
};

const PUBLIC_FIELDS = ['username', 'userId', 'profileImageUrl', 'lastSyncAt', 'totalImported', 'problem'];

/** The file in which the account is readable and everything else is sealed. */
export function createConnectionFile(path: string, { encryptLocal, decryptLocal }: LocalEncryption) {
  const file = createJsonFile<JsonRecord | null>({
    path,
    parse(value) {
      if (!isRecord(value)) throw new Error('Not a connection');
      return value;
    },
    empty: () => null,
    mode: 0o600,
  });

  /** Without the sealed part, the account counts as not connected. */
  function open(stored: JsonRecord | null): TwitterConnection | null {
    const secrets = stored && decryptLocal(textOf(stored.cipher));
    // Only `seal` below makes such files.
    return stored && { ...(stored.public as TwitterConnection), ...(secrets && JSON.parse(secrets)) };
  }

  function seal(connection: TwitterConnection): JsonRecord {
    const fields = Object.entries(connection);
    const isPublic = ([name]: [string, unknown]) => PUBLIC_FIELDS.includes(name);
    return {
      public: Object.fromEntries(fields.filter(isPublic)),
      cipher: encryptLocal(JSON.stringify(Object.fromEntries(fields.filter((field) => !isPublic(field))))),
    };
  }

  return {
    /** Null when there is none that can be read. */
    read: () =>
      file
        .read()
        .then(open)
        .catch(() => null),
    async write(connection: TwitterConnection): Promise<void> {
      await file.update(() => seal(connection));
    },
    /**
     * Changes the connection as it is now, with no other change in between, and answers what is stored then. Nothing is
     * written when `change` answers null, nor when there is no connection any more or its secrets do not open: they would
     * be lost.
     */
    async update(
      change: (connection: TwitterConnection) => TwitterConnection | null,
    ): Promise<TwitterConnection | null> {
      let present: TwitterConnection | null = null;
      await file.update((stored) => {
        present = open(stored);
        const changed = present?.accessToken ? change(present) : null;
        present = changed ?? present;
        return changed && seal(changed);
      });
      return present;
    },
    remove: file.remove,
  };
}
