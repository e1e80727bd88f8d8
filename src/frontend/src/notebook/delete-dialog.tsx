/*
 * Asks before something is deleted and stays open until that has worked. `onDelete` runs through
 * `attempt`, which reports a failure by `setError`, and the dialog shows it as its `failure`.
 */
import { type ReactNode, useState } from 'react';
import { REASON_ALONE } from '#lib/server/explain-failure.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { Dialog } from '#lib/ui/dialog.js';

type DeleteDialogProps = {
  title: string;
  /** Where it rejects, the dialog stays with the reason. */
  onDelete: () => Promise<unknown>;
  /**
   * Called on cancelling and also after a successful deletion, so the caller need not close the
   * dialog in `onDelete`.
   */
  onClose: () => void;
  /** The question. */
  children: ReactNode;
};

export function DeleteDialog({ title, onDelete, onClose, children }: DeleteDialogProps) {
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);
  const isDeleting = isRunning();
  const remove = async () => {
    // Closes only on success. After a failure the dialog keeps its buttons, so the user can try
    // again or cancel.
    if (await attempt(REASON_ALONE, onDelete)) onClose();
  };
  return (
    <Dialog
      isOpen
      width="small"
      title={title}
      mustAnswer={isDeleting}
      onClose={onClose}
      failure={error}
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
    </Dialog>
  );
}
