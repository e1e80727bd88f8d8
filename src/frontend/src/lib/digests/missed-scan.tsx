import { useAnswer } from '../server/use-answer.js';
import { Notice } from '../ui/notice.js';
import { formatScheduleTime } from '../words/format-times.js';

/** Says that the scan of the day was never made, which no digest shows. The button that makes up for it is above. */
export function MissedScan({ path, isRunning }: { path: string; isRunning: boolean }) {
  const { data } = useAnswer<{ missedAt: string | null }>(`${path}/schedule`);
  if (!data?.missedAt || isRunning) return null;
  return (
    <Notice tone="info">
      The scan of {formatScheduleTime(data.missedAt)} was missed, as Kestrelbay was closed. Press Scan now to
      make up for it.
    </Notice>
  );
}
