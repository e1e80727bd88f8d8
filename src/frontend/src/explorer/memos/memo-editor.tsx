/*
 * Edits a memo as rich text, with every change also put into a form of the given name. Saving
 * reads the text from the editor itself, hands it to `onSave`, and closes only once that has
 * succeeded; cancelling goes through the form's `leave`.
 */
import { useRef, useState } from 'react';
import { useForm } from '#lib/forms/use-form.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { RichText, type RichTextHandle } from '#lib/ui/rich-text/rich-text.js';

type MemoEditorProps = {
  name: string;
  content: string;
  onSave: (content: string) => Promise<unknown>;
  onClose: () => void;
};

/** Takes the place of a memo's text. */
export function MemoEditor({ name, content, onSave, onClose }: MemoEditorProps) {
  const form = useForm({ name, stored: { content } });
  // Kept from the first render: `form.values.content` changes with each key, while the editor's
  // initial text should not.
  const [start] = useState(form.values.content);
  const text = useRef<RichTextHandle>(null);
  const { attempt, isRunning } = useAttempts();
  const save = async () => {
    // An empty text is not saved, and the editor stays open.
    const written = text.current?.read().trim();
    const isSaved =
      written && (await attempt('The memo was not saved', () => form.save(() => onSave(written))));
    if (!isSaved) return;
    // Reached only after a successful save, so a failed one leaves the form and its text in place.
    form.forget();
    onClose();
  };
  return (
    <div>
      <div className="h-[55vh] overflow-hidden rounded-md border border-line-strong">
        <RichText
          ref={text}
          label="Memo"
          format="markdown"
          initialText={start}
          onChange={(written) => form.change({ content: written })}
        />
      </div>
      <div className="mt-3 flex gap-2">
        <Button look="primary" isBusy={isRunning()} onClick={save}>
          Save
        </Button>
        <Button look="quiet" disabled={isRunning()} onClick={() => form.leave(onClose)}>
          Cancel
        </Button>
      </div>
    </div>
  );
}
