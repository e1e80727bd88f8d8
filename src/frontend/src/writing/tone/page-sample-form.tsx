/*
 * A small form that takes a web address and hands it, trimmed, to the caller, which does the
 * fetching and decides when the form goes away. The typed address is plain local state and is lost
 * when the form closes.
 */
import { type FormEvent, useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { TextField } from '#lib/ui/field.js';

type PageSampleFormProps = {
  isBusy: boolean;
  onAdd: (address: string) => Promise<boolean>;
  onClose: () => void;
};

export function PageSampleForm({ isBusy, onAdd, onClose }: PageSampleFormProps) {
  const [address, setAddress] = useState('');
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // A second submit during a running fetch is dropped, as is an address of spaces alone. The
    // answer of onAdd is not used here: the form itself neither closes nor shows a failure.
    if (!isBusy && address.trim()) void onAdd(address.trim());
  };
  return (
    <form onSubmit={submit} className="flex flex-col gap-3 rounded-md border border-line p-3">
      <TextField
        autoFocus
        label="Address"
        isLabelHidden
        placeholder="https://example.com/an-article"
        hint="We extract the page's main text. Works best with static articles; paywalled or JS-heavy sites may fail."
        value={address}
        onChange={({ target }) => setAddress(target.value)}
      />
      <div className="flex justify-end gap-2">
        <Button size="small" look="quiet" onClick={onClose}>
          Cancel
        </Button>
        <Button type="submit" size="small" isBusy={isBusy} disabled={!address.trim()}>
          {isBusy ? 'Fetching…' : 'Fetch'}
        </Button>
      </div>
    </form>
  );
}
