/*
 * Shows a running scan in two ways: as an entry that leaves the user free to work, or as an
 * overlay that covers the view. Both read the same `scan` object and take their words from the two
 * helpers below, so they describe the same state alike. Stopping goes through that object too.
 */
import { SunLoadingOverlay } from '#lib/sun/sun-loading-overlay.js';
import { Button } from '#lib/ui/button.js';
import { ErrandProgress } from '#lib/ui/errand-progress.js';
import type { TimelineScanStatus } from '#shared/profile/timeline.js';
import { countProposals } from '../proposals/count-proposals.js';
import type { TimelineScan } from './use-timeline-scan.js';

/** Beside the user's work: a full scan may take hours. */
export function ScanProgress({ scan }: { scan: TimelineScan }) {
  // Without a status both numbers become 0. A total of 0 then gives no percentage at all, which
  // also avoids dividing by zero; 30 of 80 gives 37.5, rounded to 38.
  const { processed = 0, total = 0 } = scan.progress ?? {};
  return (
    <ErrandProgress
      errand={scan}
      title={nameScan(scan.progress)}
      detail={describeProgress(scan.progress)}
      percent={total > 0 ? Math.round((processed / total) * 100) : undefined}
    />
  );
}

/** For who waits for a quick one. */
export function ScanOverlay({ scan }: { scan: TimelineScan }) {
  // While the scan is stopping, the notice takes the place of the progress line and the button is
  // disabled, as the request has already been made.
  return (
    <SunLoadingOverlay
      label="Scanning memories for chronological events"
      message={nameScan(scan.progress)}
      submessage={
        scan.isStopping
          ? 'Cancel requested — scan will stop after the current batch'
          : describeProgress(scan.progress)
      }
      size={140}
    >
      <Button disabled={scan.isStopping} onClick={() => void scan.stop()}>
        Cancel scan
      </Button>
    </SunLoadingOverlay>
  );
}

function nameScan(progress: TimelineScanStatus | null): string {
  // Before the first status arrives the mode is unknown here, and the text for the quick scan is
  // used.
  return progress?.mode === 'full'
    ? 'Full scan — analyzing all memories...'
    : 'Quick scan — sampling a slice of your memories...';
}

function describeProgress(progress: TimelineScanStatus | null): string {
  // A missing status and a total of 0 read the same: the memories to look at are not counted yet.
  if (!progress?.total) return 'Gathering candidates...';
  const { processed, total, proposalCount } = progress;
  // Empty until the first proposal, so the line does not end in "0 proposals found so far".
  const found = proposalCount > 0 ? ` — ${countProposals(proposalCount)} found so far` : '';
  return `Analyzing ${processed} of ${total} memories${found}`;
}
