import { useEffect, useRef, useState } from 'react';
import type { DataExportRequest } from '../../../shared/data-management.js';
import { errorMessage } from '../../../shared/unknown-values.js';
import { saveFromServer } from '../lib/save-from-server.js';

const DONE_MS = 4000;

type ExportState = { isRunning?: boolean; isDone?: boolean; error?: string };

/** Saves a backup as a download. */
export function useExport() {
  const [state, setState] = useState<ExportState>({});
  const running = useRef<AbortController | null>(null);

  useEffect(() => {
    if (!state.isDone) return;
    const timer = setTimeout(() => setState({}), DONE_MS);
    return () => clearTimeout(timer);
  }, [state]);

  async function save(request: DataExportRequest): Promise<void> {
    const stopper = new AbortController();
    running.current = stopper;
    setState({ isRunning: true });
    try {
      await saveFromServer('/api/data/export', 'kestrelbay-backup.zip', {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify(request),
        signal: stopper.signal,
      });
      setState({ isDone: true });
    } catch (error) {
      setState(stopper.signal.aborted ? {} : { error: errorMessage(error) });
    }
  }

  return {
    isRunning: state.isRunning ?? false,
    isDone: state.isDone ?? false,
    error: state.error,
    save,
    stop: () => running.current?.abort(),
  };
}
