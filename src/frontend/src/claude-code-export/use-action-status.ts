import { useState } from 'react';
import { errorMessage } from '../../../shared/unknown-values.js';

export type ActionStatus = { kind: 'idle' | 'loading' | 'success' | 'error'; message: string };

const IDLE: ActionStatus = { kind: 'idle', message: '' };

/** How an action goes that has a button of its own. */
export function useActionStatus() {
  const [status, setStatus] = useState(IDLE);
  const tell = (kind: ActionStatus['kind'], message: string) => setStatus({ kind, message });

  /** `work` gives what to say in the end, or null when the user has thought better of it. */
  async function run(message: string, work: () => Promise<string | null>): Promise<boolean> {
    tell('loading', message);
    try {
      const outcome = await work();
      setStatus(outcome === null ? IDLE : { kind: 'success', message: outcome });
      return outcome !== null;
    } catch (error) {
      tell('error', errorMessage(error));
      return false;
    }
  }

  return { status, tell, run };
}
