import { useState } from 'react';
import { errorMessage } from '../../../shared/records.js';

/** For dialogs that tell themselves what went wrong in them. Each attempt has a name, by which others know that it runs. */
export function useAttempts<Name extends string>() {
  const [running, setRunning] = useState<ReadonlySet<Name>>(new Set());
  const [error, setError] = useState<string | null>(null);

  /** Gives whether it has succeeded. */
  async function attempt(name: Name, work: () => Promise<unknown>, failure: string): Promise<boolean> {
    setRunning((others) => new Set(others).add(name));
    setError(null);
    try {
      await work();
      return true;
    } catch (error) {
      setError(errorMessage(error) || failure);
      return false;
    } finally {
      setRunning((all) => new Set([...all].filter((other) => other !== name)));
    }
  }

  return { attempt, error, setError, isRunning: (name: Name) => running.has(name) };
}
