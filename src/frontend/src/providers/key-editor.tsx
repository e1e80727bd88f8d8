import { type FormEvent, useEffect, useRef } from 'react';
import type { Form } from '#lib/forms/use-form.js';
import { Button } from '#lib/ui/button.js';
import { KeyField } from './key-field.js';

type KeyEditorProps = {
  form: Form<{ key: string }>;
  serviceName: string;
  keyPrefix: string;
  isSaving: boolean;
  error: string | null;
  onSave: (key: string) => void;
  onCancel: () => void;
};

export function KeyEditor(props: KeyEditorProps) {
  const { form, serviceName, keyPrefix, isSaving, error, onSave, onCancel } = props;
  const frame = useRef<HTMLFormElement>(null);
  useEffect(() => frame.current?.querySelector('input')?.focus(), []);

  const submit = (event: FormEvent) => {
    event.preventDefault();
    onSave(form.values.key.trim());
  };

  return (
    <form ref={frame} onSubmit={submit} className="flex items-start gap-2">
      <KeyField
        label={`${serviceName} API key`}
        placeholder={`${keyPrefix}...`}
        error={error}
        value={form.values.key}
        onChange={({ target }) => form.change({ key: target.value })}
      />
      <Button look="primary" type="submit" disabled={isSaving} className="mt-0.5">
        {isSaving ? 'Saving...' : 'Save'}
      </Button>
      <Button look="quiet" onClick={onCancel} className="mt-0.5">
        Cancel
      </Button>
    </form>
  );
}
