/*
 * Lets one interest be edited as a card with a title and a description. The hook keeps whether
 * editing was asked for and hands it to useEditor; the component reads and changes its texts
 * through useForm. Both are tied together by the form name, which must be the same on the two
 * sides. A save goes through the form to interests.save, and the card closes after a successful
 * save or when form.leave lets it.
 */
import { type FormEvent, useState } from 'react';
import { useEditor } from '#lib/forms/begun-forms.js';
import { submitByKey } from '#lib/forms/submit-by-key.js';
import { useForm } from '#lib/forms/use-form.js';
import { attempt } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { TextArea, TextField } from '#lib/ui/field.js';
import type { InterestItem } from '#shared/news/interests.js';
import type { Interests } from './use-interests.js';

/** Whether an interest is being edited; it is so again where something was not saved. */
export function useInterestEditor({ id }: InterestItem) {
  const [isAsked, setIsAsked] = useState(false);
  // isAsked is only what was pressed here. Callers go by isOpen, which comes from useEditor with
  // the rest of the spread result.
  const editor = useEditor({ name: nameForm(id), isAsked, onClose: () => setIsAsked(false) });
  return { ...editor, open: () => setIsAsked(true) };
}

type InterestEditorProps = {
  interest: InterestItem;
  interests: Pick<Interests, 'save' | 'isRunning'>;
  onClose: () => void;
};

export function InterestEditor({ interest, interests, onClose }: InterestEditorProps) {
  const { id } = interest;
  const stored = { title: interest.title, description: interest.description };
  const form = useForm({ name: nameForm(id), stored });
  const { title, description } = form.values;
  const isBusy = interests.isRunning(id);
  // The Cancel button and Escape both end here. onClose is handed over rather than called, so the
  // form decides when it runs.
  const cancel = () => form.leave(onClose);
  const save = async (event: FormEvent) => {
    event.preventDefault();
    // These conditions hold however the form was submitted. A title of two spaces trims to an
    // empty string and stops here, as does a second submit while this interest is still being
    // saved.
    if (!title.trim() || isBusy) return;
    const isSaved = await attempt('Failed to save', () =>
      form.save((changes) => interests.save(id, changes)),
    );
    // A failed save leaves the card open with what was typed.
    if (isSaved) onClose();
  };
  return (
    <Card label="Edit this interest" className="max-w-2xl">
      <form
        onSubmit={save}
        onKeyDown={(event) => {
          if (event.key === 'Escape') cancel();
          submitByKey(event);
        }}
        className="flex flex-col gap-3"
      >
        <TextField
          autoFocus
          label="Title"
          value={title}
          readOnly={isBusy}
          onChange={({ target }) => form.change({ title: target.value })}
        />
        <TextArea
          label="Description"
          rows={3}
          placeholder="Description (optional)"
          value={description}
          readOnly={isBusy}
          onChange={({ target }) => form.change({ description: target.value })}
        />
        <div className="flex justify-end gap-2">
          <Button look="quiet" onClick={cancel}>
            Cancel
          </Button>
          <Button look="primary" type="submit" disabled={!title.trim()} isBusy={isBusy}>
            Save
          </Button>
        </div>
      </form>
    </Card>
  );
}

/**
 * An id of "a1" gives "interest/a1". The name is made in one place so that hook and component
 * cannot drift apart.
 */
function nameForm(id: string): string {
  return `interest/${id}`;
}
