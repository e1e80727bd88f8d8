import { useState } from 'react';
import { errorMessage } from '../../../../../../shared/unknown-values.js';
import { Button } from '../../../../lib/ui/button.js';
import { Dialog } from '../../../../lib/ui/dialog.js';
import { exportRoundtableTranscript, type TranscriptFormat } from './export-transcript.js';

const FORMATS: { format: TranscriptFormat; label: string; note: string }[] = [
  { format: 'json', label: 'JSON', note: 'Raw transcript data' },
  { format: 'md', label: 'Markdown', note: 'Readable transcript' },
];

type TranscriptExportDialogProps = { runId: string; isOpen: boolean; onClose: () => void };

export function TranscriptExportDialog({ runId, isOpen, onClose }: TranscriptExportDialogProps) {
  const [isBusy, setIsBusy] = useState(false);

  async function run(format: TranscriptFormat): Promise<void> {
    setIsBusy(true);
    try {
      await exportRoundtableTranscript(runId, format);
      onClose();
    } catch (error) {
      console.error('[Roundtable] Export failed:', error);
      window.alert(`Export failed: ${errorMessage(error) || 'unknown error'}`);
    } finally {
      setIsBusy(false);
    }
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
