import { useCallback, useEffect, useState } from 'react';
import type { Keystone, KeystoneList } from '../../../../shared/keystones.js';
import { errorMessage } from '../../../../shared/records.js';
import { getJson } from '../../lib/api.js';
import { reloadAnswers } from '../../lib/use-answer.js';

const PATH = '/api/keystone2/list';

/** Both lists, replaced whole with every reload; null until they are there for the first time. */
export function useKeystones() {
  const [lists, setLists] = useState<{ pending: Keystone[]; approved: Keystone[] } | null>(null);
  const [error, setError] = useState<string | null>(null);

  const reload = useCallback(async () => {
    try {
      const answer = await getJson<Partial<KeystoneList> | null>(PATH, { cache: 'no-store' });
      setLists({ pending: answer?.pending ?? [], approved: answer?.approved ?? [] });
      setError(null);
    } catch (failure) {
      setError(errorMessage(failure));
    }
    // Other screens count them.
    void reloadAnswers(PATH);
  }, []);
  useEffect(() => void reload(), [reload]);

  return { lists, error, reload };
}
