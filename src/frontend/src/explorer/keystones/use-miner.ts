import { useState } from 'react';
import type { MinerStatus } from '../../../../shared/keystones.js';
import { ApiError, getJson, sendJson } from '../../lib/api.js';
import { useAttempts } from '../../lib/use-attempts.js';
import { reloadKeystones } from './use-keystone-actions.js';

const POLL_INTERVAL_MS = 2000;
const MAX_POLLS = 120;

/** Has a model look through the memories for facts worth proposing. */
export function useMiner() {
  const [progress, setProgress] = useState('');
  const { attempt, isRunning } = useAttempts((failure) => setProgress(failure ?? 'Starting scan...'));

  /** Goes on when the user leaves: the keystones that are found show everywhere. */
  async function follow(): Promise<void> {
    for (let poll = 0; poll < MAX_POLLS; poll++) {
      await new Promise((resolve) => setTimeout(resolve, POLL_INTERVAL_MS));
      const status = await getJson<Partial<MinerStatus> | null>('/api/keystone-miner/status');
      setProgress(status?.progress ?? '');
      if (!status?.scanning) return reloadKeystones();
    }
  }

  const scan = () =>
    attempt('Error', async () => {
      // Refused while another scan runs, which is followed instead.
      await sendJson('POST', '/api/keystone-miner/scan').catch((error) => {
        if (!(error instanceof ApiError)) throw error;
      });
      await follow();
    });

  return { isScanning: isRunning(), progress, scan };
}
