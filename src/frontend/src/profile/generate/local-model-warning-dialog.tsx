import { Button } from '#lib/ui/button.js';
import { Dialog } from '#lib/ui/dialog.js';

type LocalModelWarningDialogProps = { onCancel: () => void; onProceed: () => void };

export function LocalModelWarningDialog({ onCancel, onProceed }: LocalModelWarningDialogProps) {
  return (
    <Dialog
      isOpen
      width="small"
      title="Local model — review before trusting"
      onClose={onCancel}
      footer={
        <>
          <Button onClick={onCancel}>Cancel</Button>
          <Button look="primary" onClick={onProceed}>
            Generate Anyway
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-3 text-ink-soft">
        <p>
          Local models (especially smaller ones) often produce lower-quality profiles and may{' '}
          <b>misattribute quotes</b> — pulling in AI responses as if you had written them. The result can
          contain things you never actually said.
        </p>
        <p>
          If you proceed, carefully review each field in the <b>Profile Editor</b> before saving or exporting.
          Compare the structured fields against your memories to catch fabricated claims.
        </p>
      </div>
    </Dialog>
  );
}
