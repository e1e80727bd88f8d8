import type { ProfileDocument } from '#shared/profile/profile.js';
import { fieldOf, withField } from '#shared/profile/profile-portrait.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import { mergeValues } from '../forms/merge-values.js';
import { ApiError, getJson, sendJson } from '../server/api.js';
import { reloadAnswers } from '../server/use-answer.js';

/** The user's profile to edit; an empty one where none is stored yet. */
export async function loadStoredProfile(): Promise<JsonRecord> {
  const document = await getJson<ProfileDocument | null>('/api/profile', { cache: 'no-store' }).catch(
    (error) => {
      if (error instanceof ApiError && error.status === 404) return { kestrelbAY_profile: {} };
      throw error;
    },
  );
  // An editor that began with an empty profile would write over a damaged one, which may still be mended by hand.
  if (!isRecord(document?.kestrelbAY_profile)) {
    throw new Error('The stored profile is damaged. Restore an earlier version of it.');
  }
  return document.kestrelbAY_profile;
}

/**
 * Changes these fields of the newest profile. `shown` is the profile as the user saw it: what others have changed since
 * then stays, also within a list.
 */
export async function saveProfileFields(changes: JsonRecord, shown: JsonRecord): Promise<void> {
  const stored = await loadStoredProfile();
  const profile = Object.entries(changes).reduce((changed, [field, mine]) => {
    const { value } = mergeValues({
      since: shown[field],
      mine,
      theirs: fieldOf(stored, field) ?? shown[field],
    });
    return withField(changed, field, value);
  }, stored);
  await sendJson('POST', '/api/profile', { kestrelbAY_profile: profile });
}

/** After any change of the profile: shows the new one wherever it is in sight. */
export async function reloadProfile(): Promise<void> {
  await reloadAnswers('/api/profile', '/api/user-profile', '/api/current-ai-summary');
}
