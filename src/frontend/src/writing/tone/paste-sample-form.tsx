/*
 * Takes a pasted text with an optional label and hands both, trimmed, to the caller. The input is
 * kept by useForm under PASTED_SAMPLE, the same name that the tone editor watches to tell whether
 * a paste has been begun.
 */
import type { FormEvent } from 'react';
import { useForm } from '#lib/forms/use-form.js';
import { Button } from '#lib/ui/button.js';
import { TextArea, TextField } from '#lib/ui/field.js';
import { PASTED_SAMPLE, SHORTEST_SAMPLE } from './use-tone-editor.js';

type PasteSampleFormProps = { onAdd: (label: string, content: string) => void; onClose: () => void };

export function PasteSampleForm({ onAdd, onClose }: PasteSampleFormProps) {
  const form = useForm({ name: PASTED_SAMPLE, stored: { label: '', content: '' } });
  const { label, content } = form.values;
  // Spaces around the text do not count: 98 letters with five blanks after them are still 98,
  // short of the 100 that are needed.
  const isLongEnough = content.trim().length >= SHORTEST_SAMPLE;
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!isLongEnough) return;
    onAdd(label.trim(), content.trim());
    // The editor opens this panel whenever the form counts as begun, so what was typed has to be
    // forgotten once it is handed over.
    form.forget();
  };
  return (
    <form onSubmit={submit} className="flex flex-col gap-3 rounded-md border border-line p-3">
      <TextField
        label="Sample label"
        isLabelHidden
        placeholder="Sample label (optional)"
        value={label}
        onChange={({ target }) => form.change({ label: target.value })}
      />
      <TextArea
        autoFocus
        label="Sample"
        isLabelHidden
        rows={6}
        placeholder="Paste a piece of writing in the voice you want to capture (100+ characters)"
        value={content}
        onChange={({ target }) => form.change({ content: target.value })}
      />
      <div className="flex justify-end gap-2">
        <Button size="small" look="quiet" onClick={() => form.leave(onClose)}>
          Cancel
        </Button>
        <Button type="submit" size="small" disabled={!isLongEnough}>
          Add sample
        </Button>
      </div>
    </form>
  );
}
