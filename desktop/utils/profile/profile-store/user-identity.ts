/*
 * Opens the identity.json of a profile folder, which holds the user's name and profession; other
 * fields are dropped on reading, and a value that is no record is refused.
 */
import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import type { UserIdentity } from '#shared/profile/user-profile.js';
import { isRecord, textOf } from '#shared/values/unknown-values.js';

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
