import { useEffect, useRef, useState } from 'react';
import { explainFailure } from './explain-failure.js';

/** For screens and dialogs that tell themselves what went wrong in them. Each attempt has a name, by which others know that it runs. */
export function useAttempts<Name extends string>() {
  const [running, setRunning] = useState<ReadonlySet<Name>>(new Set());
  const [error, setError] = useState<string | null>(null);
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  /** Gives whether it has succeeded, and somebody still waits for it: a dialog may have been closed meanwhile. */
  async function attempt(name: Name, work: () => Promise<unknown>, failure: string): Promise<boolean> {
    setRunning((others) => new Set(others).add(name));
    setError(null);
    try {
      await work();
      return isShown.current;
    } catch (error) {
      setError(explainFailure(error, failure));
      return false;
    } finally {
      setRunning((all) => new Set([...all].filter((other) => other !== name)));
    }
  }

  return { attempt, error, setError, isRunning: (name: Name) => running.has(name) };
}
