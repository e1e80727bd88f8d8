/*
 * Renders the buttons that belong to the timeline as a whole and reports their clicks to the
 * parent. Fit has a callback of its own, while the others ask for a panel by its name. No state is
 * held here: the number of proposals, the scan and the open interview come in as props and change
 * only labels, icons and emphasis.
 */
import {
  Download,
  ListChecks,
  Maximize2,
  MessageCircleQuestion,
  Plus,
  ScanSearch,
  Upload,
} from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import { countProposals } from './proposals/count-proposals.js';
import type { TimelineScan } from './scan/use-timeline-scan.js';
import type { TimelinePanel } from './use-panels.js';

type TimelineActionsProps = {
  /**
   * At 0 the button that leads to the proposals is left out altogether.
   */
  proposalCount: number;
  /**
   * Gives the scan button its three labels: "Scan for Events" when idle, "Scanning..." while it
   * runs without progress, and for example "12/80" as soon as progress is known.
   */
  scan: Pick<TimelineScan, 'isRunning' | 'progress'>;
  /** Then the next step is its question, beside the timeline. */
  isInterviewOpen: boolean;
  onOpen: (panel: TimelinePanel) => void;
  onFit: () => void;
};

export function TimelineActions(props: TimelineActionsProps) {
  const { proposalCount, scan, isInterviewOpen, onOpen, onFit } = props;
  const { isRunning: isScanning, progress } = scan;
  return (
    // In a narrow window the words need the room of the icons, and then a second line.
    <div className="flex flex-wrap justify-end gap-1.5 @max-4xl:max-w-md @max-7xl:[&_svg]:hidden">
      {proposalCount > 0 && (
        <Button className="border-sun/60! text-sun!" onClick={() => onOpen('proposals')}>
          <ListChecks /> {countProposals(proposalCount)} ready
        </Button>
      )}
      <Button title="Answer questions about your life, one by one" onClick={() => onOpen('interview')}>
        <MessageCircleQuestion /> Interview
      </Button>
      <Button
        title="Events are read from a résumé, a CV or a list of publications"
        onClick={() => onOpen('import')}
      >
        <Upload /> Upload
      </Button>
      <Button
        title="Looks through your memories for dates"
        isBusy={isScanning}
        onClick={() => onOpen('scan')}
      >
        {!isScanning && <ScanSearch />}
        {isScanning
          ? progress
            ? `${progress.processed}/${progress.total}`
            : 'Scanning...'
          : 'Scan for Events'}
      </Button>
      <Button look="quiet" title="Fit all events in view" onClick={onFit}>
        <Maximize2 /> Fit
      </Button>
      <Button look="quiet" title="Export an embeddable timeline widget" onClick={() => onOpen('export')}>
        <Download /> Export
      </Button>
      <Button look={isInterviewOpen ? 'secondary' : 'primary'} onClick={() => onOpen('add')}>
        <Plus /> Add Event
      </Button>
    </div>
  );
}
