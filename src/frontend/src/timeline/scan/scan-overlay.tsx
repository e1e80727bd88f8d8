/*
 * Covers the view during a scan, with a message for its mode, a line of progress and a button to
 * cancel. It holds no state: progress and the stopping flag come from the caller, and cancelling
 * only calls back.
 */
import type { TimelineScanMode, TimelineScanStatus } from '../../../../shared/timeline.js';
import { SunLoadingOverlay } from '../../lib/sun/sun-loading-overlay.js';
import { Button } from '../../lib/ui/button.js';
import { countProposals } from '../proposals/count-proposals.js';

type ScanOverlayProps = {
  mode: TimelineScanMode;
  /**
   * Null as long as no status is known.
   */
  progress: TimelineScanStatus | null;
  /**
   * Once set, it disables the button, so the scan is cancelled only once, and shows that the
   * current batch still runs to its end.
   */
  isStopping: boolean;
  onStop: () => void;
};

export function ScanOverlay({ mode, progress, isStopping, onStop }: ScanOverlayProps) {
  return (
    <SunLoadingOverlay
      label="Scanning memories for chronological events"
      message={
        mode === 'quick'
          ? 'Quick scan — sampling a slice of your memories...'
          : 'Full scan — analyzing all memories...'
      }
      submessage={describeProgress(progress)}
      size={140}
    >
      <Button autoFocus disabled={isStopping} onClick={onStop}>
        Cancel scan
      </Button>
      {isStopping && (
        <p className="text-ink-soft text-sm">Cancel requested — scan will stop after the current batch</p>
      )}
    </SunLoadingOverlay>
  );
}

function describeProgress(progress: TimelineScanStatus | null): string {
  // Covers both no status and a total of 0, so the text never reads "0 of 0".
  if (!progress?.total) return 'Gathering candidates...';
  const { processed, total, proposalCount } = progress;
  // Left out until something is found. With 30 of 80 done and 3 found, the whole line reads
  // "Analyzing 30 of 80 memories — 3 proposals found so far".
  const found = proposalCount > 0 ? ` — ${countProposals(proposalCount)} found so far` : '';
  return `Analyzing ${processed} of ${total} memories${found}`;
}
