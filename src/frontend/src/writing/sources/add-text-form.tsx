import { type FormEvent, useState } from 'react';
import { Button } from '../../lib/ui/button.js';
import { TextArea, TextField } from '../../lib/ui/field.js';

type AddTextFormProps = { onAdd: (label: string, content: string) => Promise<void>; onClose: () => void };

export function AddTextForm({ onAdd, onClose }: AddTextFormProps) {
  const [label, setLabel] = useState('');
  const [content, setContent] = useState('');
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!content.trim()) return;
    void onAdd(label.trim() || 'Pasted text', content);
    onClose();
  };
  return (
    <form onSubmit={submit} className="flex flex-col gap-3 rounded-md border border-line p-3">
      <TextArea
        autoFocus
        label="Text"
        rows={6}
        value={content}
        onChange={({ target }) => setContent(target.value)}
      />
      <TextField
        label="Name"
        maxLength={120}
        placeholder="Pasted text"
        value={label}
        onChange={({ target }) => setLabel(target.value)}
      />
      <div className="flex justify-end gap-2">
        <Button size="small" look="quiet" onClick={onClose}>
          Cancel
        </Button>
        <Button type="submit" size="small" disabled={!content.trim()}>
          Add text
        </Button>
      </div>
    </form>
  );
}
