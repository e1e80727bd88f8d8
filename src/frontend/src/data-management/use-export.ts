/*
 * Sends an export request, tells how it went, and lets the caller stop it. Failures reach the
 * error state through useAttempts, and the sign of success goes out by itself after a while.
 */
import { useEffect, useRef, useState } from 'react';
import { saveFromServer } from '#lib/files/save-from-server.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import type { DataExportRequest } from '#shared/exports/data-management.js';

const DONE_MS = 4000;

/** Saves a backup as a download. */
export function useExport() {
  const [error, setError] = useState<string | null>(null);
  const [isDone, setIsDone] = useState(false);
  const { attempt, isRunning } = useAttempts(setError);
  const running = useRef<AbortController | null>(null);

  // The cleanup stops the timer when the sign is taken back early or the panel goes away.
  useEffect(() => {
    if (!isDone) return;
    const timer = setTimeout(() => setIsDone(false), DONE_MS);
    return () => clearTimeout(timer);
  }, [isDone]);

  async function save(request: DataExportRequest): Promise<void> {
    const isSaved = await attempt({ otherwise: 'The export was not saved' }, () => {
      // An aborted controller stays aborted, so each attempt needs a new one for stop to act on.
      running.current = new AbortController();
      return saveFromServer('/api/data/export', 'kestrelbay-backup.zip', {
        request: {
          method: 'POST',
          headers: { 'Content-Type': 'application/json' },
          body: JSON.stringify(request),
          signal: running.current.signal,
        },
      });
    });
    // A failed attempt also takes back the sign of an earlier success.
    setIsDone(isSaved);
  }

  return { isRunning: isRunning(), isDone, error, save, stop: () => running.current?.abort() };
}
