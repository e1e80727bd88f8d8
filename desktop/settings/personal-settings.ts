import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import type { SettingsValues } from './settings-values.js';

/** Tells who somebody is. */
const DESCRIPTION = ['userDateOfBirth', 'userName', 'userProfession', 'timelineScanLastRunAt'] as const;
/** What somebody has chosen of their own things. */
const CHOICES = ['ccImportAllowedProjects', 'cursorImportAllowedWorkspaces', 'codebasePath'] as const;

export type PersonalKey = (typeof DESCRIPTION | typeof CHOICES)[number];

const PERSONAL_KEYS: readonly PersonalKey[] = [...DESCRIPTION, ...CHOICES];

export type PersonalSettings = Awaited<ReturnType<typeof openPersonalSettings>>;

/**
 * The settings that belong to a person and not to the computer. They lie in the profile. Once, all profiles had them in
 * common: whom they describe is only known where `isOnlyPerson`.
 */
export async function openPersonalSettings(
  profileDir: string,
  { common, isOnlyPerson }: { common: JsonRecord; isOnlyPerson: boolean },
) {
  const file = createJsonFile<JsonRecord | null>({
    path: join(profileDir, 'profile', 'personal-settings.json'),
    parse: recordOf,
    empty: () => null,
    mode: 0o600,
  });
  if ((await file.read()) === null) {
    await file.update(() => pick(common, isOnlyPerson ? PERSONAL_KEYS : CHOICES));
  }

  return {
    read: (): JsonRecord => file.readNow() ?? {},
    async save(values: Partial<SettingsValues>): Promise<void> {
      const changed = pickPersonal(values);
      const stored = pickPersonal((await file.read()) ?? {});
      if (JSON.stringify(changed) !== JSON.stringify(stored)) await file.update(() => changed);
    },
  };
}

export const pickPersonal = (values: object) => pick(values, PERSONAL_KEYS);

/** What is left for the computer's own file. */
export function withoutPersonal<Values extends object>(values: Values): Omit<Values, PersonalKey> {
  const others = Object.entries(values).filter(([key]) => !PERSONAL_KEYS.includes(key as PersonalKey));
  // Nothing else is missing.
  return Object.fromEntries(others) as Omit<Values, PersonalKey>;
}

function pick(values: object, keys: readonly PersonalKey[]): JsonRecord {
  const given = recordOf(values);
  return Object.fromEntries(keys.flatMap((key) => (given[key] === undefined ? [] : [[key, given[key]]])));
}
