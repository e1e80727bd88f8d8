import { useState } from 'react';
import { useAttempts } from '#lib/server/use-attempts.js';

export type ActionStatus = { kind: 'idle' | 'loading' | 'success' | 'error'; message: string };

const IDLE: ActionStatus = { kind: 'idle', message: '' };

/** How an action goes that has a button of its own. */
export function useActionStatus() {
  const [status, setStatus] = useState(IDLE);
  const tell = (kind: ActionStatus['kind'], message: string) => setStatus({ kind, message });
  const { attempt } = useAttempts((failure) => failure && tell('error', failure));

  /** `work` gives what to say in the end, or null when the user has thought better of it. */
  async function run(message: string, work: () => Promise<string | null>): Promise<boolean> {
    let outcome: string | null = null;
    const hasWorked = await attempt({ otherwise: 'The export failed' }, async () => {
      tell('loading', message);
      outcome = await work();
      setStatus(outcome === null ? IDLE : { kind: 'success', message: outcome });
    });
    return hasWorked && outcome !== null;
  }

  return { status, tell, run };
}
