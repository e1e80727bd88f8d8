import type { ProfileDocument } from '#shared/profile/profile.js';
import { fieldOf, withField } from '#shared/profile/profile-portrait.js';
import { introduceUser, type UserIdentity } from '#shared/profile/user-profile.js';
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

/** The same with the name and profession that the user gave at set-up, if it lacks them. */
export async function loadIntroducedProfile(): Promise<JsonRecord> {
  const [stored, identity] = await Promise.all([loadStoredProfile(), loadIdentity()]);
  return introduceUser(stored, identity);
}

const loadIdentity = () => getJson<UserIdentity>('/api/user-profile', { cache: 'no-store' });

/**
 * Changes these fields of the newest profile. `shown` is the profile as the user saw it: what others have changed since
 * then stays, also within a list.
 */
export async function saveProfileFields(changes: JsonRecord, shown: JsonRecord): Promise<void> {
  const [stored, identity] = await Promise.all([loadStoredProfile(), loadIdentity()]);
  const profile = introduceUser(stored, identity);
  const changed = Object.entries(changes).reduce((edited, [field, mine]) => {
    const { value } = mergeValues({
      since: shown[field],
      mine,
      theirs: fieldOf(profile, field) ?? shown[field],
    });
    return withField(edited, field, value);
  }, profile);
  const send = (kestrelbAY_profile: JsonRecord) => sendJson('POST', '/api/profile', { kestrelbAY_profile });
  // Only what the profile holds can be cleared from it: what set-up alone knows would be told to models for ever.
  const isOnlyFromSetUp = (field: string) => fieldOf(stored, field) !== fieldOf(profile, field);
  if (Object.keys(changes).some((field) => changes[field] === '' && isOnlyFromSetUp(field)))
    await send(profile);
  await send(changed);
}

/** After any change of the profile: shows the new one wherever it is in sight. */
export async function reloadProfile(): Promise<void> {
  await reloadAnswers('/api/profile', '/api/user-profile', '/api/current-ai-summary');
}
