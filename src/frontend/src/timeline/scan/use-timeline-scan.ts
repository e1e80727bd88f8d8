import { useState } from 'react';
import { showToast } from '#lib/window/toast.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { TimelineScanMode, TimelineScanStatus } from '#shared/profile/timeline.js';
import { TIMELINE_PATHS } from '../use-timeline.js';

export type TimelineScan = ReturnType<typeof useTimelineScan>;

export type TimelineScanSummary = Pick<
  TimelineScanStatus,
  'processed' | 'total' | 'unreadCount' | 'proposalCount' | 'error'
> & {
  mode: TimelineScanMode;
  /** The user has stopped it before its end. */
  cancelled: boolean;
};

const STARTED = {
  quick: 'Quick scan started — sampling memories...',
  full: 'Full scan started — analyzing all memories...',
};

/** A scan of the memory store for events, from its start to its summary. */
export function useTimelineScan() {
  /** The user has just started it here, and it is soon over. */
  const [isAwaited, setIsAwaited] = useState(false);
  const [summary, setSummary] = useState<TimelineScanSummary | null>(null);
  const { start, ...errand } = useErrand<TimelineScanStatus, TimelineScanStatus>('timeline-scan', {
    path: '/api/timeline/scan',
    failure: 'scan start failed ({status})',
    changes: TIMELINE_PATHS,
    onDone({ mode, processed, total, error, ...counts }) {
      const cancelled = processed < total && !error;
      setSummary({ mode: mode ?? 'quick', processed, total, error, ...counts, cancelled });
    },
  });

  return {
    ...errand,
    isAwaited: isAwaited && errand.isRunning,
    summary,
    forgetSummary: () => setSummary(null),
    /** Answers whether it runs now. */
    async start(mode: TimelineScanMode): Promise<boolean> {
      setIsAwaited(mode === 'quick');
      const hasBegun = await start({ mode });
      if (hasBegun) showToast(STARTED[mode], 2500);
      return hasBegun;
    },
  };
}
