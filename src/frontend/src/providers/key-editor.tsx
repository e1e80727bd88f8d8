import { type FormEvent, useEffect, useRef } from 'react';
import { Button } from '../lib/ui/button.js';
import { KeyField } from './key-field.js';

type KeyEditorProps = {
  serviceName: string;
  keyPrefix: string;
  isSaving: boolean;
  error: string | null;
  onSave: (key: string) => void;
  onCancel: () => void;
};

/** The typed key lives in the page's field alone, and goes with it. */
export function KeyEditor({ serviceName, keyPrefix, isSaving, error, onSave, onCancel }: KeyEditorProps) {
  const form = useRef<HTMLFormElement>(null);
  useEffect(() => form.current?.querySelector('input')?.focus(), []);

  const submit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    onSave(String(new FormData(event.currentTarget).get('key')).trim());
  };

  return (
    <form ref={form} onSubmit={submit} className="flex items-start gap-2">
      <KeyField name="key" label={`${serviceName} API key`} placeholder={`${keyPrefix}...`} error={error} />
      <Button look="primary" type="submit" disabled={isSaving} className="mt-0.5">
        {isSaving ? 'Saving...' : 'Save'}
      </Button>
      <Button look="quiet" onClick={onCancel} className="mt-0.5">
        Cancel
      </Button>
    </form>
  );
}
