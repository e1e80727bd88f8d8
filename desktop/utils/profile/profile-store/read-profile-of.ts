import { join } from 'node:path';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { createProfileStore } from './profile-store.js';

/** The record of who the user is, from the folder of any profile. Empty where there is none, or a damaged one. */
export async function readProfileOf(profileRoot: string): Promise<JsonRecord> {
  const store = createProfileStore({ getProfileDir: () => join(profileRoot, 'profile'), debugLog() {} });
  return (await store.readProfile().catch(() => null)) ?? {};
}
