import { useState } from 'react';
import { errorMessage } from '../../../../shared/unknown-values.js';

const DONE_SHOWN_MS = 1500;
const ERROR_SHOWN_MS = 3000;

export type ImageAction = 'copy' | 'export' | 'reveal';

/** Runs one action at a time and tells for a moment how it went. */
export function useImageAction() {
  const [running, setRunning] = useState<ImageAction | null>(null);
  const [isCopied, setIsCopied] = useState(false);
  const [error, setError] = useState<string | null>(null);

  async function run(action: ImageAction, perform: () => Promise<unknown>): Promise<void> {
    setError(null);
    setRunning(action);
    try {
      await perform();
      if (action === 'copy') {
        setIsCopied(true);
        setTimeout(() => setIsCopied(false), DONE_SHOWN_MS);
      }
    } catch (failure) {
      setError(errorMessage(failure) || 'Action failed');
      setTimeout(() => setError(null), ERROR_SHOWN_MS);
    } finally {
      setRunning(null);
    }
  }

  return { running, isCopied, error, run };
}
