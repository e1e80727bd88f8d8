import { type ReactNode, useState } from 'react';
import { errorMessage } from '../../../shared/unknown-values.js';
import { Button } from '../lib/ui/button.js';
import { Dialog } from '../lib/ui/dialog.js';
import { Notice } from '../lib/ui/notice.js';

type DeleteDialogProps = {
  title: string;
  /** Where it rejects, the dialog stays with the reason. */
  onDelete: () => Promise<unknown>;
  onClose: () => void;
  /** The question. */
  children: ReactNode;
};

export function DeleteDialog({ title, onDelete, onClose, children }: DeleteDialogProps) {
  const [isDeleting, setIsDeleting] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const remove = async () => {
    setIsDeleting(true);
    setError(null);
    try {
      await onDelete();
      onClose();
    } catch (error) {
      setError(errorMessage(error));
      setIsDeleting(false);
    }
  };
  return (
    <Dialog
      isOpen
      width="small"
      title={title}
      mustAnswer={isDeleting}
      onClose={onClose}
      footer={
        <>
          <Button autoFocus disabled={isDeleting} onClick={onClose}>
            Cancel
          </Button>
          <Button look="danger" isBusy={isDeleting} onClick={remove}>
            {isDeleting ? 'Deleting…' : 'Delete'}
          </Button>
        </>
      }
    >
      <p className="break-words text-ink-soft">{children}</p>
      {error && (
        <div className="pt-3">
          <Notice tone="bad">{error}</Notice>
        </div>
      )}
    </Dialog>
  );
}
