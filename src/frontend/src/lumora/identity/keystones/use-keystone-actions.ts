import { useState } from 'react';
import { errorMessage } from '../../../../../shared/unknown-values.js';
import { sendJson } from '../../../lib/api.js';
import { showToast } from '../../../lib/toast.js';

export type KeystoneActions = {
  approve: (id: string) => void;
  deny: (id: string) => void;
  remove: (id: string) => void;
  /** The one that is being changed: a second click must not hit what has taken its place. */
  busyId: string | null;
};

export function useKeystoneActions(reload: () => Promise<void>): KeystoneActions {
  const [busyId, setBusyId] = useState<string | null>(null);

  async function change(method: 'POST' | 'DELETE', id: string, step = ''): Promise<void> {
    setBusyId(id);
    try {
      await sendJson(method, `/api/lumora/keystones/${encodeURIComponent(id)}${step}`);
    } catch (error) {
      showToast(errorMessage(error), 5000, 'error');
    }
    // Also after a refusal: then the list has changed elsewhere.
    await reload();
    setBusyId(null);
  }

  return {
    approve: (id) => void change('POST', id, '/approve'),
    deny: (id) => void change('POST', id, '/deny'),
    remove: (id) => void change('DELETE', id),
    busyId,
  };
}
