/*
 * Opens the identity.json of a profile folder as a typed JSON file: parse refuses anything but a
 * record and reduces it to name and profession, which are both blank in the empty identity.
 */
import { join } from 'node:path';
import { createJsonFile } from '../../../src/backend/base/files/json-file.js';
import { isRecord, textOf } from '../../../src/shared/records.js';
import type { UserIdentity } from '../../../src/shared/user-profile.js';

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
