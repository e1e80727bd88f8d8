import { useState } from 'react';
import { type TellFailure, useAttempts } from '../server/use-attempts.js';

const DONE_SHOWN_MS = 1500;

export type ImageAction = 'copy' | 'export' | 'reveal';

/** Copies, saves or reveals an image. `isCopied` is true for a moment after it was copied. */
export function useImageAction(tell?: TellFailure) {
  const { attempt, isRunning } = useAttempts<ImageAction>(tell);
  const [isCopied, setIsCopied] = useState(false);

  async function run(action: ImageAction, perform: () => Promise<unknown>): Promise<void> {
    const isDone = await attempt({ otherwise: 'Action failed' }, perform, action);
    if (!isDone || action !== 'copy') return;
    setIsCopied(true);
    setTimeout(() => setIsCopied(false), DONE_SHOWN_MS);
  }

  return { isRunning, isCopied, run };
}
