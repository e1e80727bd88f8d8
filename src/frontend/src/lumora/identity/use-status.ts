import { useEffect, useRef, useState } from 'react';

const FAILURE_SHOWN_MS = 5000;

export type Status = { text: string; isBad?: boolean };

/** One line that tells what goes on. Without a time it stays until the next one. */
export function useStatus() {
  const [status, setStatus] = useState<Status | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  function tell(next: Status, forMs?: number): void {
    clearTimeout(timer.current);
    setStatus(next);
    if (forMs) timer.current = setTimeout(() => setStatus(null), forMs);
  }

  /** Tells of a failure in the line of the status. Made for `useAttempts`. */
  const tellFailure = (text: string | null) => text && tell({ text, isBad: true }, FAILURE_SHOWN_MS);

  return { status, tell, tellFailure };
}
