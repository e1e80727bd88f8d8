/*
 * Asks for an optional name and hands it to `onSave`. The dialog closes only when that gives true,
 * so after a failure it stays open with the typed name and the message. Progress and failure come
 * from the shared writing state, not from the dialog itself.
 */
import { type FormEvent, useId, useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { Dialog } from '#lib/ui/dialog.js';
import { TextField } from '#lib/ui/field.js';
import { useIsRunning, useWritingState } from '../state/use-writing.js';

type SaveStateDialogProps = {
  /** Gives whether the state was kept. */
  onSave: (label: string) => Promise<boolean>;
  onClose: () => void;
};

/** Keeps the draft in the history under a name. */
export function SaveStateDialog({ onSave, onClose }: SaveStateDialogProps) {
  // The submit button stands in the footer, outside the form, and this id ties the two together.
  const form = useId();
  const [label, setLabel] = useState('');
  const isBusy = useIsRunning('keepState');
  // runStep sets this to null when it begins a step, so another attempt clears the earlier
  // message.
  const error = useWritingState((state) => state.error);
  const submit = async (event: FormEvent) => {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault();
    if (await onSave(label)) onClose();
  };
  return (
    <Dialog
      isOpen
      width="small"
      title="Save State"
      description="Keeps the draft as it is now. Revision History leads back to it."
      onClose={onClose}
      failure={error}
      footer={
        <>
          <Button onClick={onClose}>Cancel</Button>
          <Button type="submit" form={form} look="primary" isBusy={isBusy}>
            Save State
          </Button>
        </>
      }
    >
      <form id={form} onSubmit={submit} className="flex flex-col gap-3">
        <TextField
          label="Name (optional)"
          placeholder="Before the new opening"
          maxLength={200}
          value={label}
          onChange={({ target }) => setLabel(target.value)}
        />
      </form>
    </Dialog>
  );
}
