import { useEffect, useState } from 'react';
import { getJson, sendJson } from '../lib/api.js';

export type SetupProfile = { name: string; profession: string };

/** Who the user is, starting with what an earlier, unfinished set-up has stored, or with the name of the profile. */
export function useSetupProfile() {
  const [profile, setProfile] = useState<SetupProfile>({ name: '', profession: '' });

  useEffect(() => {
    const known = ['/api/user-profile', '/api/active-profile'].map((path) =>
      // The fields then start empty.
      getJson<Partial<SetupProfile>>(path).catch((): Partial<SetupProfile> => ({})),
    );
    void Promise.all(known).then(([stored, active]) =>
      setProfile((typed) => ({
        name: typed.name || stored?.name || active?.name || '',
        profession: typed.profession || stored?.profession || '',
      })),
    );
  }, []);

  async function saveProfile() {
    const name = profile.name.trim();
    if (name) await sendJson('POST', '/api/user-profile', { name, profession: profile.profession.trim() });
  }

  return { profile, setProfile, saveProfile };
}
