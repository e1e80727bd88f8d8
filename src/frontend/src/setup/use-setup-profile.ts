import { useEffect, useState } from 'react';
import { getJson, sendJson } from '../lib/api.js';

export type SetupProfile = { name: string; profession: string };

/** Who the user is, starting with what an earlier, unfinished set-up has stored. */
export function useSetupProfile() {
  const [profile, setProfile] = useState<SetupProfile>({ name: '', profession: '' });

  useEffect(() => {
    getJson<Partial<SetupProfile>>('/api/user-profile').then(
      (stored) =>
        setProfile((typed) => ({
          name: typed.name || stored.name || '',
          profession: typed.profession || stored.profession || '',
        })),
      // The fields then start empty.
      () => {},
    );
  }, []);

  async function saveProfile() {
    const name = profile.name.trim();
    if (name) await sendJson('POST', '/api/user-profile', { name, profession: profile.profession.trim() });
  }

  return { profile, setProfile, saveProfile };
}
