/*
 * Tells how a scan ended in a small dialog: a title made of its mode and outcome, a few sentences
 * of counts, and buttons for what can be done next. It keeps no state of its own, so all it shows
 * is derived from the summary. The buttons only call back, and the parent decides what closes and
 * what opens.
 */
import { Button } from '#lib/ui/button.js';
import { Dialog } from '#lib/ui/dialog.js';
import { Notice } from '#lib/ui/notice.js';
import { countProposals } from '../proposals/count-proposals.js';
import type { TimelineScanSummary } from './use-timeline-scan.js';

type TimelineScanSummaryDialogProps = {
  summary: TimelineScanSummary;
  onClose: () => void;
  onReview: () => void;
  onScanAgain: () => void;
  onAddManually: () => void;
};

/** What a scan has brought, and where to go from there. */
export function TimelineScanSummaryDialog({
  summary,
  onClose,
  onReview,
  onScanAgain,
  onAddManually,
}: TimelineScanSummaryDialogProps) {
  // An error outranks a cancellation, so a summary with both is titled as failed. With 40
  // processed, 3 unread and a total of 100, the text says that 37 of 100 memories were read.
  const { mode, processed, total, unreadCount, proposalCount, cancelled, error } = summary;
  const name = mode === 'quick' ? 'Quick scan' : 'Full scan';
  // Moves the emphasis in the footer. With proposals, the review is primary and a new scan
  // secondary; without them, adding by hand is offered, and is primary only when the total is 0,
  // because then no scan button is shown.
  const hasFound = proposalCount > 0;
  return (
    <Dialog
      isOpen
      width="small"
      title={`${name} ${error ? 'failed' : cancelled ? 'cancelled' : 'finished'}`}
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>Close</Button>
          {!hasFound && (
            <Button look={total > 0 ? 'secondary' : 'primary'} onClick={onAddManually}>
              Add manually
            </Button>
          )}
          {(error || mode === 'quick') && total > 0 && (
            <Button look={hasFound ? 'secondary' : 'primary'} onClick={onScanAgain}>
              {error ? 'Try again' : 'Try a full scan'}
            </Button>
          )}
          {hasFound && (
            <Button look="primary" onClick={onReview}>
              Review {countProposals(proposalCount)}
            </Button>
          )}
        </>
      }
    >
      <div className="flex flex-col gap-3 text-ink-soft">
        {error && <Notice tone="bad">{error}</Notice>}
        <p>
          {total > 0
            ? `${(processed - unreadCount).toLocaleString()} of ${total.toLocaleString()} memories were read.`
            : 'There are no memories left to read.'}{' '}
          {hasFound
            ? `${countProposals(proposalCount)} found. Nothing is on your timeline until you accept it.`
            : 'No dated events were found.'}
        </p>
        {unreadCount > 0 && !error && (
          <p>
            The model gave no usable answer about {unreadCount.toLocaleString()} of them. The next scan reads
            these again.
          </p>
        )}
        {(cancelled || (error && processed < total)) && (
          <p>What was not reached yet is looked at by the next scan.</p>
        )}
      </div>
    </Dialog>
  );
}
