/*
 * Asks for the name of one variable and hands it, trimmed, to `onAdd`; the value is not asked for
 * here. A submit calls `onAdd` and then `onClose`, while Escape and the cross call `onClose`
 * alone, so the typed name goes nowhere.
 */
import { Check, X } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { IconButton } from '#lib/ui/button.js';
import { TextField } from '#lib/ui/field.js';
import { focusFirstField } from './focus-first-field.js';

export function AddVariable({ onAdd, onClose }: { onAdd: (name: string) => void; onClose: () => void }) {
  const [typed, setTyped] = useState('');
  const name = typed.trim();
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // A name of blanks only trims to nothing: the form then stays open and neither callback runs.
    if (!name) return;
    onAdd(name);
    onClose();
  };

  return (
    <form ref={focusFirstField} onSubmit={submit} className="flex items-center gap-2">
      <TextField
        label="Variable name"
        isLabelHidden
        placeholder="Variable name (e.g., SEMRUSH_API_KEY)"
        value={typed}
        onChange={(event) => setTyped(event.target.value)}
        onKeyDown={(event) => event.key === 'Escape' && onClose()}
        className="flex-1"
      />
      <IconButton type="submit" label="Add variable" disabled={!name}>
        <Check />
      </IconButton>
      <IconButton label="Cancel" onClick={onClose}>
        <X />
      </IconButton>
    </form>
  );
}
