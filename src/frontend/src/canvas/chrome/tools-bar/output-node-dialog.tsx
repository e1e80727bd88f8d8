import { Button } from '#lib/ui/button.js';
import { Dialog } from '#lib/ui/dialog.js';

type OutputNodeDialogProps = { name: string; onClose: () => void; onAdd: () => void };

export function OutputNodeDialog({ name, onClose, onAdd }: OutputNodeDialogProps) {
  return (
    <Dialog
      isOpen
      width="small"
      title="Add output node manually?"
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>Cancel</Button>
          <Button look="primary" onClick={onAdd}>
            Add anyway
          </Button>
        </>
      }
    >
      <p className="text-ink-soft">
        <strong className="text-ink">{name}</strong> is an output-only node. It will appear on the canvas
        automatically the next time one of its mapped tools is called — you don't usually need to add it by
        hand.
      </p>
      <p className="mt-3 text-ink-soft">
        Add it anyway if you want to position it ahead of time or test the layout.
      </p>
    </Dialog>
  );
}
