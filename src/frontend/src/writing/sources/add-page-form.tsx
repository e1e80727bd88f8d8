/*
 * A small form that takes the address of a page and an optional name, and hands both to its owner.
 * The owner does the reading and reports back through isBusy and the promise of onAdd.
 */
import { type FormEvent, useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { TextField } from '#lib/ui/field.js';

type AddPageFormProps = {
  isBusy: boolean;
  /** Gives whether the page could be read. */
  onAdd: (url: string, label: string) => Promise<boolean>;
  onClose: () => void;
};

export function AddPageForm({ isBusy, onAdd, onClose }: AddPageFormProps) {
  const [url, setUrl] = useState('');
  const [label, setLabel] = useState('');
  const submit = async (event: FormEvent) => {
    event.preventDefault();
    // Enter can submit while a page is still being read, so isBusy is asked here too. The form
    // closes after a success; when onAdd gives false it stays open with what was typed, ready to
    // be corrected.
    if (!isBusy && url.trim() && (await onAdd(url.trim(), label.trim()))) onClose();
  };
  return (
    <form onSubmit={submit} className="flex flex-col gap-3 rounded-md border border-line p-3">
      <TextField
        autoFocus
        label="Address of the page or post"
        placeholder="https://"
        value={url}
        onChange={({ target }) => setUrl(target.value)}
      />
      <TextField
        label="Name (optional)"
        maxLength={120}
        value={label}
        onChange={({ target }) => setLabel(target.value)}
      />
      <div className="flex justify-end gap-2">
        <Button size="small" look="quiet" onClick={onClose}>
          Cancel
        </Button>
        <Button type="submit" size="small" isBusy={isBusy} disabled={!url.trim()}>
          Add page
        </Button>
      </div>
    </form>
  );
}
