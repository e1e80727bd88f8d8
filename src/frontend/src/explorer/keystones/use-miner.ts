/*
 * Starts a scan by a model and turns its state into one message: progress while it runs, its
 * outcome afterwards. Failures are kept apart in `error`, and the keystone list is named as what a
 * scan changes.
 */
import { useState } from 'react';
import { useErrand } from '#lib/work/use-errand.js';
import { KEYSTONES_PATH } from './use-keystone-actions.js';

/** Has a model look through the memories for facts worth proposing. */
export function useMiner() {
  const [outcome, setOutcome] = useState<string | null>(null);
  const [error, setError] = useState<string | null>(null);
  const scan = useErrand<string>('keystone-miner', {
    path: '/api/keystone-miner/scan',
    failure: 'Error',
    tell: setError,
    onDone: setOutcome,
    changes: [KEYSTONES_PATH],
  });
  return { scan, message: scan.isRunning ? (scan.progress ?? 'Starting scan...') : outcome, error };
}
