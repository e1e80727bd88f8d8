import { useEffect, useState } from 'react';
import type { TimelineScanMode, TimelineScanStatus } from '../../../../shared/timeline.js';
import { ApiError, getJson, sendJson } from '../../lib/api.js';
import { showToast } from '../../lib/toast.js';
import { toastFailure, useAttempts } from '../../lib/use-attempts.js';
import { reloadTimeline } from '../use-timeline.js';

export type TimelineScanSummary = Pick<
  TimelineScanStatus,
  'processed' | 'total' | 'proposalCount' | 'error'
> & {
  mode: TimelineScanMode;
  /** The user has stopped it before its end. */
  cancelled: boolean;
};

const POLL_MS = 3000;

const STARTED = {
  quick: 'Quick scan started — sampling memories...',
  full: 'Full scan started — analyzing all memories...',
};

/** A scan of the memory store for events, from its start on this screen to its summary. */
export function useTimelineScan() {
  const [mode, setMode] = useState<TimelineScanMode | null>(null);
  const [progress, setProgress] = useState<TimelineScanStatus | null>(null);
  const [isStopping, setIsStopping] = useState(false);
  const { attempt, isRunning } = useAttempts();
  const [summary, setSummary] = useState<TimelineScanSummary | null>(null);

  useEffect(() => {
    if (!mode) return;
    let isOver = false;
    const timer = setInterval(async () => {
      // One that fails is made up for by the next.
      const status = await getJson<TimelineScanStatus>('/api/timeline/scan/status').catch(() => null);
      if (!status || isOver) return;
      setProgress(status);
      if (status.running) return;
      end();
      const { processed, total, proposalCount, error } = status;
      const cancelled = processed < total && !error;
      setSummary({ processed, total, proposalCount, error, cancelled, mode: status.mode ?? mode });
      setMode(null);
      void reloadTimeline();
    }, POLL_MS);
    const end = () => {
      isOver = true;
      clearInterval(timer);
    };
    return end;
  }, [mode]);

  function watch(started: TimelineScanMode): void {
    setProgress(null);
    setIsStopping(false);
    setMode(started);
  }

  return {
    /** Of the scan that is watched. */
    mode: mode && (progress?.mode ?? mode),
    progress,
    isStopping,
    summary,
    forgetSummary: () => setSummary(null),
    isStarting: isRunning(),
    /** Answers whether it runs now. */
    async start(wanted: TimelineScanMode): Promise<boolean> {
      const begin = async () => {
        await sendJson('POST', '/api/timeline/scan', { mode: wanted });
        watch(wanted);
        showToast(STARTED[wanted], 2500);
      };
      let isUnderWay = false;
      const hasBegun = await attempt('scan start failed ({status})', () =>
        begin().catch((error) => {
          // The user has left it on another visit, and can stop it only here.
          isUnderWay = error instanceof ApiError && error.status === 409;
          if (isUnderWay) watch(wanted);
          throw error;
        }),
      );
      return hasBegun || isUnderWay;
    },
    async stop() {
      setIsStopping(true);
      try {
        await sendJson('POST', '/api/timeline/scan/cancel');
      } catch (error) {
        setIsStopping(false);
        toastFailure(error, 'The scan could not be stopped');
      }
    },
  };
}
