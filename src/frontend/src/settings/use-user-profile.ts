import { useCallback, useEffect, useState } from 'react';
import { errorMessage } from '../../../shared/records.js';
import { ApiError, getJson } from '../lib/api.js';

export type UserProfile = { name: string; profession: string };

type State =
  | { kind: 'loading' | 'missing' }
  | { kind: 'failed'; error: string }
  | { kind: 'ready'; profile: UserProfile };

/** Who the user is. `missing` where the server keeps no such profile. */
export function useUserProfile() {
  const [state, setState] = useState<State>({ kind: 'loading' });

  const load = useCallback(async () => {
    try {
      const { name = '', profession = '' } = await getJson<Partial<UserProfile>>('/api/user-profile');
      setState({ kind: 'ready', profile: { name, profession } });
    } catch (error) {
      const isMissing = error instanceof ApiError && error.status === 404;
      setState(isMissing ? { kind: 'missing' } : { kind: 'failed', error: errorMessage(error) });
    }
  }, []);
  useEffect(() => void load(), [load]);

  return { state, load };
}
