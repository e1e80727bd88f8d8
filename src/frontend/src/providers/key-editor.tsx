import { Eye, EyeOff } from 'lucide-react';
import { type FormEvent, useEffect, useRef, useState } from 'react';
import { classNames } from '../lib/class-names.js';
import { Button, IconButton } from '../lib/ui/button.js';
import { TextField } from '../lib/ui/field.js';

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
  const [isShown, setIsShown] = useState(false);
  useEffect(() => form.current?.querySelector('input')?.focus(), []);

  const submit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    onSave(String(new FormData(event.currentTarget).get('key')).trim());
  };

  return (
    <form ref={form} onSubmit={submit} className="flex items-start gap-2">
      {/* No password field: a browser would offer to store the key in a place that nobody guards. */}
      <TextField
        name="key"
        label={`${serviceName} API key`}
        isLabelHidden
        placeholder={`${keyPrefix}...`}
        error={error}
        autoComplete="off"
        spellCheck={false}
        className={classNames(
          'min-w-0 flex-1 [&_input]:font-mono',
          !isShown && '[&_input]:[-webkit-text-security:disc]',
        )}
      />
      <IconButton label={isShown ? 'Hide' : 'Show'} onClick={() => setIsShown(!isShown)} className="mt-0.5">
        {isShown ? <EyeOff /> : <Eye />}
      </IconButton>
      <Button look="primary" type="submit" disabled={isSaving} className="mt-0.5">
        {isSaving ? 'Saving...' : 'Save'}
      </Button>
      <Button look="quiet" onClick={onCancel} className="mt-0.5">
        Cancel
      </Button>
    </form>
  );
}
