import { Notice } from '../ui/notice.js';
import { formatScheduleTime } from '../words/format-times.js';

/** Says that a scan was never made, which no digest shows. The button that makes up for it stands above. */
export function MissedScan({ missedAt }: { missedAt: string }) {
  return (
    <Notice tone="info">
      The scan of {formatScheduleTime(missedAt)} was missed, as Kestrelbay was closed. Press Scan now to make
      up for it.
    </Notice>
  );
}
