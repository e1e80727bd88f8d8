import { useEffect, useRef, useState } from 'react';
import type { MinerStatus } from '../../../../shared/keystones.js';
import { errorMessage } from '../../../../shared/unknown-values.js';
import { ApiError, getJson, sendJson } from '../../lib/api.js';
import { reloadKeystones } from './use-keystone-actions.js';

const POLL_INTERVAL_MS = 2000;
const MAX_POLLS = 120;

/** Has a model look through the memories for facts worth proposing. */
export function useMiner() {
  const [isScanning, setIsScanning] = useState(false);
  const [progress, setProgress] = useState('');
  const isGone = useRef(false);
  useEffect(() => {
    isGone.current = false;
    return () => {
      isGone.current = true;
    };
  }, []);

  async function follow(): Promise<void> {
    for (let poll = 0; poll < MAX_POLLS && !isGone.current; poll++) {
      await new Promise((resolve) => setTimeout(resolve, POLL_INTERVAL_MS));
      const status = await getJson<Partial<MinerStatus> | null>('/api/keystone-miner/status');
      setProgress(status?.progress ?? '');
      if (!status?.scanning) return reloadKeystones();
    }
  }

  async function scan(): Promise<void> {
    if (isScanning) return;
    setIsScanning(true);
    setProgress('Starting scan...');
    try {
      // Refused while another scan runs, which is followed instead.
      await sendJson('POST', '/api/keystone-miner/scan').catch((error) => {
        if (!(error instanceof ApiError)) throw error;
      });
      await follow();
    } catch (error) {
      setProgress(`Error: ${errorMessage(error) || 'unknown'}`);
    }
    setIsScanning(false);
  }

  return { isScanning, progress, scan };
}
