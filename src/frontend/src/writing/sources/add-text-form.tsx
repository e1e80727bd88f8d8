/*
 * Takes pasted text and a name for it, and hands them to its owner as a new source. What is typed
 * lives in useForm under the given name, and the two ways out differ: adding forgets the entry and
 * closes, cancelling goes through form.leave.
 */
import type { FormEvent } from 'react';
import { useForm } from '#lib/forms/use-form.js';
import { Button } from '#lib/ui/button.js';
import { TextArea, TextField } from '#lib/ui/field.js';

type AddTextFormProps = {
  name: string;
  onAdd: (label: string, content: string) => Promise<void>;
  onClose: () => void;
};

export function AddTextForm({ name, onAdd, onClose }: AddTextFormProps) {
  const form = useForm({ name, stored: { label: '', content: '' } });
  const { label, content } = form.values;
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // Text of nothing but spaces is not added. The check uses a trimmed copy, while the content is
    // passed on as typed, with its indents and line breaks.
    if (!content.trim()) return;
    // Not waited for: the form closes at once, whatever becomes of the promise.
    void onAdd(label.trim() || 'Pasted text', content);
    form.forget();
    onClose();
  };
  return (
    <form onSubmit={submit} className="flex flex-col gap-3 rounded-md border border-line p-3">
      <TextArea
        autoFocus
        label="Text"
        rows={6}
        value={content}
        onChange={({ target }) => form.change({ content: target.value })}
      />
      <TextField
        label="Name"
        maxLength={120}
        placeholder="Pasted text"
        value={label}
        onChange={({ target }) => form.change({ label: target.value })}
      />
      <div className="flex justify-end gap-2">
        <Button size="small" look="quiet" onClick={() => form.leave(onClose)}>
          Cancel
        </Button>
        <Button type="submit" size="small" disabled={!content.trim()}>
          Add text
        </Button>
      </div>
    </form>
  );
}
