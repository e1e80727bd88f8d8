/*
 * Provides two small forms for a new source, one for pasted text and one for the address of a
 * page, in a shared frame. Both trim what they hand over and need their main field filled, while
 * the label may stay empty. The text is kept through `useForm` under the caller's name; the page's
 * fields are plain state and go when the form is unmounted.
 */
import { type ReactNode, useState } from 'react';
import { useForm } from '#lib/forms/use-form.js';
import { Button } from '#lib/ui/button.js';
import { TextArea, TextField } from '#lib/ui/field.js';

type TextFormProps = { name: string; onAdd: (label: string, text: string) => void; onClose: () => void };

export function TextForm({ name, onAdd, onClose }: TextFormProps) {
  const form = useForm({ name, stored: { label: '', text: '' } });
  const { label, text } = form.values;
  // The text is handed over before its draft is forgotten, and the form closes last. Cancel goes
  // through `form.leave` instead, as the draft has then not been used.
  const add = () => {
    onAdd(label.trim(), text.trim());
    form.forget();
    onClose();
  };
  return (
    <SmallForm
      onClose={() => form.leave(onClose)}
      action={
        <Button size="small" disabled={!text.trim()} onClick={add}>
          Add
        </Button>
      }
    >
      <LabelField
        placeholder="Label (optional)"
        value={label}
        onChange={(typed) => form.change({ label: typed })}
      />
      <TextArea
        autoFocus
        label="Text"
        isLabelHidden
        rows={4}
        placeholder="Paste text — product spec, feature list, market context, internal note, etc."
        value={text}
        onChange={({ target }) => form.change({ text: target.value })}
      />
    </SmallForm>
  );
}

type PageFormProps = {
  isBusy: boolean;
  /**
   * Unlike the text form, the page form does not close itself after this call: the fetch may fail,
   * so closing is left to the caller.
   */
  onAdd: (address: string, label: string) => void;
  onClose: () => void;
};

export function PageForm({ isBusy, onAdd, onClose }: PageFormProps) {
  const [label, setLabel] = useState('');
  const [address, setAddress] = useState('');
  // Enter in the address field gets here without the button and its `disabled`, so both conditions
  // are checked again: a blank address or a fetch under way makes the call do nothing.
  const add = () => !isBusy && address.trim() && onAdd(address.trim(), label.trim());
  return (
    <SmallForm
      isBusy={isBusy}
      onClose={onClose}
      action={
        <Button size="small" isBusy={isBusy} disabled={!address.trim()} onClick={add}>
          {isBusy ? 'Fetching…' : 'Fetch + Add'}
        </Button>
      }
    >
      <LabelField placeholder="Label (optional — defaults to page title)" value={label} onChange={setLabel} />
      <TextField
        autoFocus
        label="Address"
        isLabelHidden
        placeholder="https://example.com/our-product"
        value={address}
        onChange={({ target }) => setAddress(target.value)}
        onKeyDown={({ key }) => key === 'Enter' && add()}
      />
    </SmallForm>
  );
}

/**
 * `onChange` gets the typed string, not the event, so a state setter fits as it is.
 */
type LabelFieldProps = { placeholder: string; value: string; onChange: (label: string) => void };

function LabelField({ placeholder, value, onChange }: LabelFieldProps) {
  return (
    <TextField
      label="Label"
      isLabelHidden
      maxLength={120}
      placeholder={placeholder}
      value={value}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}

type SmallFormProps = { isBusy?: boolean; onClose: () => void; action: ReactNode; children: ReactNode };

/**
 * Without `isBusy`, as in the text form, the fieldset stays enabled. When it is set, Cancel is
 * locked along with the fields, since it stands inside the same fieldset.
 */
function SmallForm({ isBusy, onClose, action, children }: SmallFormProps) {
  return (
    <fieldset disabled={isBusy} className="flex flex-col gap-3 rounded-md border border-line p-3">
      {children}
      <div className="flex justify-end gap-2">
        <Button size="small" look="quiet" onClick={onClose}>
          Cancel
        </Button>
        {action}
      </div>
    </fieldset>
  );
}
