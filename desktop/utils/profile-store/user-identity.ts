import { join } from 'node:path';
import { createJsonFile } from '../../../src/backend/base/files/json-file.js';
import { isRecord, textOf } from '../../../src/shared/records.js';

type UserIdentity = { name: string; profession: string };

/** How the user wants to be called, and what they do. Empty texts until they have said so. */
export function openUserIdentity(profileDir: string) {
  return createJsonFile<UserIdentity>({
    path: join(profileDir, 'identity.json'),
    parse(value) {
      if (!isRecord(value)) throw new Error('Not an identity');
      return { name: textOf(value.name), profession: textOf(value.profession) };
    },
    empty: () => ({ name: '', profession: '' }),
  });
}
