/*
 * Mounts the dialogs and panels that lie over the timeline, each on its own condition: an open
 * flag in `panels`, the state of the scan, or an event that is being edited. It also owns the
 * import of a document, whose result closes the import dialog, is told in a toast and opens the
 * proposals if there are some. The scan summary hands over to other panels in a similar way.
 */
import { showToast } from '#lib/window/toast.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { DocumentExtraction, TimelineEvent, TimelineProposal } from '#shared/profile/timeline.js';
import { TimelineDocumentImportDialog } from './documents/timeline-document-import-dialog.js';
import { TimelineEventDialog } from './events/timeline-event-dialog.js';
import { TimelineExportDialog } from './export/timeline-export-dialog.js';
import { TimelineInterviewDialog } from './interview/timeline-interview-dialog.js';
import { countProposals } from './proposals/count-proposals.js';
import { TimelineProposalsPanel } from './proposals/timeline-proposals-panel.js';
import { ScanOverlay } from './scan/scan-progress.js';
import { TimelineScanDialog } from './scan/timeline-scan-dialog.js';
import { TimelineScanSummaryDialog } from './scan/timeline-scan-summary-dialog.js';
import type { TimelineScan } from './scan/use-timeline-scan.js';
import type { usePanels } from './use-panels.js';
import { TIMELINE_PATHS } from './use-timeline.js';

type TimelinePanelsProps = {
  panels: ReturnType<typeof usePanels>;
  scan: TimelineScan;
  events: readonly TimelineEvent[];
  proposals: readonly TimelineProposal[];
  /**
   * Opens the event dialog even when "add" is closed; with null the dialog gets no event and
   * serves to add one.
   */
  edited: TimelineEvent | null;
  onEditEnd: () => void;
};

/** All that opens over the timeline, and what leads from one to the next. */
export function TimelinePanels({ panels, scan, events, proposals, edited, onEditEnd }: TimelinePanelsProps) {
  const { isOpen, open, close } = panels;
  // The dialog is shown for either of two conditions, so both are ended here; with one left
  // standing it would stay open.
  const closeEventDialog = () => {
    close('add');
    onEditEnd();
  };
  // Returns a handler, so nothing happens while rendering. The summary has to be forgotten because
  // its dialog is mounted for as long as there is one, and would remain beside the panel it led
  // to.
  const leaveSummaryFor = (panel: Parameters<typeof open>[0]) => () => {
    scan.forgetSummary();
    open(panel);
  };
  // Kept here and not in the import dialog, so that the errand does not depend on that dialog
  // being mounted.
  const extraction = useErrand<DocumentExtraction>('timeline-document', {
    path: '/api/timeline/extract-from-document',
    failure: {
      otherwise: 'Upload failed ({status})',
      elsewhere: 'The document was not read for the timeline',
    },
    changes: TIMELINE_PATHS,
    onDone: showExtracted,
  });

  function showExtracted({
    proposalCount,
    filename,
    processedChunks,
    unreadChunks = 0,
  }: DocumentExtraction): void {
    close('import');
    const found =
      proposalCount > 0
        ? `Extracted ${countProposals(proposalCount)} from ${filename}`
        : `No dated events found in ${filename}`;
    // Parts without an answer change the whole toast: with 3 proposals and 2 of 8 parts unread, it
    // names both facts, has the error tone and gets 12,000 instead of 2,500. The proposals that
    // were found still open afterwards.
    if (unreadChunks > 0) {
      const missing = `The model gave no usable answer about ${unreadChunks} of its ${processedChunks} parts: import it once more`;
      showToast(`${found}. ${missing}.`, 12_000, 'error');
    } else showToast(found, 2500, proposalCount > 0 ? 'success' : undefined);
    if (proposalCount > 0) open('proposals');
  }

  return (
    <>
      {isOpen('interview') && <TimelineInterviewDialog onClose={() => close('interview')} />}
      {isOpen('proposals') && (
        <TimelineProposalsPanel proposals={proposals} onClose={() => close('proposals')} />
      )}
      {isOpen('import') && (
        <TimelineDocumentImportDialog extraction={extraction} onClose={() => close('import')} />
      )}
      {isOpen('export') && <TimelineExportDialog events={events} onClose={() => close('export')} />}
      {isOpen('scan') && (
        <TimelineScanDialog
          isStarting={scan.isRunning}
          onStart={async (mode) => (await scan.start(mode)) && close('scan')}
          onClose={() => close('scan')}
        />
      )}
      {scan.isAwaited && <ScanOverlay scan={scan} />}
      {scan.summary && (
        <TimelineScanSummaryDialog
          summary={scan.summary}
          onClose={scan.forgetSummary}
          onReview={leaveSummaryFor('proposals')}
          onScanAgain={leaveSummaryFor('scan')}
          onAddManually={leaveSummaryFor('add')}
        />
      )}
      {(edited || isOpen('add')) && (
        <TimelineEventDialog event={edited ?? undefined} onClose={closeEventDialog} />
      )}
    </>
  );
}
