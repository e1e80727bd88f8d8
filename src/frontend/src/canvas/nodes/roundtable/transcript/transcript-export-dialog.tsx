/*
 * Offers a button for each transcript format and starts the export when one is pressed. While it
 * runs, these buttons and Cancel are disabled, so a second export cannot be started from here.
 * Success closes the dialog through onClose; a failure is shown in an alert and leaves it open for
 * another try.
 */
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { Dialog } from '#lib/ui/dialog.js';
import { exportRoundtableTranscript, type TranscriptFormat } from './export-transcript.js';

/**
 * The format becomes the file extension too, so a new entry also needs its own branch in
 * exportRoundtableTranscript, which writes JSON for whatever is not "md".
 */
const FORMATS: { format: TranscriptFormat; label: string; note: string }[] = [
  { format: 'json', label: 'JSON', note: 'Raw transcript data' },
  { format: 'md', label: 'Markdown', note: 'Readable transcript' },
];

type TranscriptExportDialogProps = { runId: string; isOpen: boolean; onClose: () => void };

export function TranscriptExportDialog({ runId, isOpen, onClose }: TranscriptExportDialogProps) {
  // The check keeps an empty failure from opening a blank alert.
  const { attempt, isRunning } = useAttempts((failure) => failure && window.alert(failure));
  const isBusy = isRunning();

  async function run(format: TranscriptFormat): Promise<void> {
    if (await attempt('Export failed', () => exportRoundtableTranscript(runId, format))) onClose();
  }

  return (
    <Dialog
      isOpen={isOpen}
      onClose={onClose}
      width="small"
      title="Export roundtable transcript"
      description="Choose a format. The file will be saved to your Downloads folder."
      footer={
        <Button disabled={isBusy} onClick={onClose}>
          Cancel
        </Button>
      }
    >
      <div className="grid grid-cols-2 gap-3">
        {FORMATS.map(({ format, label, note }) => (
          <Button
            key={format}
            disabled={isBusy}
            className="h-auto! flex-col gap-0.5! py-3"
            onClick={() => void run(format)}
          >
            {label}
            <span className="text-ink-faint text-xs">{note}</span>
          </Button>
        ))}
      </div>
    </Dialog>
  );
}
