import { confirmReplacing } from '#lib/forms/confirm-replacing.js';
import { mergeValues } from '#lib/forms/merge-values.js';
import { getJson, sendJson } from '#lib/server/api.js';
import { loadStoredProfile } from '#lib/settings/stored-profile.js';
import type { ProfileDocument } from '#shared/profile/profile.js';
import { isRecord, type JsonRecord, recordOf } from '#shared/values/unknown-values.js';

/** The export tells also how well the profile is founded, but cannot always be made. */
export function loadCanonicalProfile(): Promise<JsonRecord> {
  return read('/api/export-profile').catch(() => read('/api/profile'));
}

async function read(path: string): Promise<JsonRecord> {
  const { kestrelbAY_profile } = await getJson<ProfileDocument>(`${path}?ts=${Date.now()}`, {
    cache: 'no-store',
  });
  return recordOf(kestrelbAY_profile);
}

/** Puts the profile of a file in the place of the stored one. */
export async function uploadCanonicalProfile(text: string): Promise<void> {
  await sendJson('POST', '/api/profile', parse(text, 'Invalid JSON file'));
}

/** Saves a profile that was edited as a text. What others have changed since it was as `shown` stays. */
export async function saveEditedProfile(text: string, shown: JsonRecord): Promise<void> {
  const { kestrelbAY_profile: mine, ...others } = parse(text, 'Invalid JSON');
  const theirs = await loadStoredProfile();
  const { value, replaced } = mergeValues({ since: shown, mine, theirs });
  await confirmReplacing(replaced);
  await sendJson('POST', '/api/profile', { ...others, kestrelbAY_profile: value });
}

/** As the whole file, also where it is only the profile in it. The complaint is about a text that is no JSON. */
function parse(text: string, complaint: string): JsonRecord {
  let given: unknown;
  try {
    given = JSON.parse(text);
  } catch {
    throw new Error(complaint);
  }
  return isRecord(given) && Object.hasOwn(given, 'kestrelbAY_profile')
    ? given
    : { kestrelbAY_profile: given };
}
