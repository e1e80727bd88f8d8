import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import type { UserIdentity } from '#shared/profile/user-profile.js';
import { isRecord, type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';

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

/** A profile that lacks the name or profession which the user gave elsewhere, such as in the set-up, with them. */
export function introduceUser(profile: JsonRecord, { name, profession }: UserIdentity): JsonRecord {
  const core = recordOf(profile.core_profile);
  return {
    ...profile,
    core_profile: { ...core, name: core.name || name, profession: core.profession || profession },
  };
}
