import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { setAnswer, useAnswer } from '#lib/server/use-answer.js';
import type { ActiveProfile, UserIdentity } from '#shared/profile/user-profile.js';

const PATH = '/api/user-profile';

/** Who the user is, starting with what an earlier, unfinished set-up has stored, or with the name of the profile. */
export function useSetupProfile() {
  const stored = useAnswer<UserIdentity>(PATH).data;
  const profileName = useAnswer<ActiveProfile>('/api/active-profile').data?.name;
  const [typed, setTyped] = useState<Partial<UserIdentity>>({});
  const profile: UserIdentity = {
    name: typed.name ?? (stored?.name || profileName || ''),
    profession: typed.profession ?? stored?.profession ?? '',
  };

  async function saveProfile() {
    const name = profile.name.trim();
    if (!name) return;
    const saved: UserIdentity = { name, profession: profile.profession.trim() };
    await sendJson('POST', PATH, saved);
    setAnswer(PATH, () => saved);
  }

  return { profile, setProfile: setTyped, saveProfile };
}
