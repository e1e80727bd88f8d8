import { type FormEvent, useState } from 'react';
import { Button } from '../../lib/ui/button.js';
import { TextArea, TextField } from '../../lib/ui/field.js';
import { SHORTEST_SAMPLE } from './use-tone-editor.js';

type PasteSampleFormProps = { onAdd: (label: string, content: string) => void; onClose: () => void };

export function PasteSampleForm({ onAdd, onClose }: PasteSampleFormProps) {
  const [label, setLabel] = useState('');
  const [content, setContent] = useState('');
  const isLongEnough = content.trim().length >= SHORTEST_SAMPLE;
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (isLongEnough) onAdd(label.trim(), content.trim());
  };
  return (
    <form onSubmit={submit} className="flex flex-col gap-3 rounded-md border border-line p-3">
      <TextField
        label="Sample label"
        isLabelHidden
        placeholder="Sample label (optional)"
        value={label}
        onChange={({ target }) => setLabel(target.value)}
      />
      <TextArea
        autoFocus
        label="Sample"
        isLabelHidden
        rows={6}
        placeholder="Paste a piece of writing in the voice you want to capture (100+ characters)"
        value={content}
        onChange={({ target }) => setContent(target.value)}
      />
      <div className="flex justify-end gap-2">
        <Button size="small" look="quiet" onClick={onClose}>
          Cancel
        </Button>
        <Button type="submit" size="small" disabled={!isLongEnough}>
          Add sample
        </Button>
      </div>
    </form>
  );
}
