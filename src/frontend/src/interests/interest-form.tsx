/*
 * Takes the title and description of a new interest and hands them, trimmed, to onAdd. The texts
 * live in useForm and the openness in useEditor, both under one fixed name, while the parent only
 * says what it wants by isOpen and asked. The texts are forgotten and the editor closed only after
 * onAdd gives true; a refusal leaves both as they are.
 */
import { type FormEvent, type KeyboardEvent, useEffect, useRef } from 'react';
import { useEditor } from '#lib/forms/begun-forms.js';
import { submitByKey } from '#lib/forms/submit-by-key.js';
import { useForm } from '#lib/forms/use-form.js';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { TextArea, TextField } from '#lib/ui/field.js';
import type { InterestTexts } from './use-interests.js';

type InterestFormProps = {
  isOpen: boolean;
  /** What the user has asked for last, anew with each press; null while it may have opened by itself. */
  asked: { isOpen: boolean } | null;
  isBusy: boolean;
  /** Gives whether it could be added. */
  onAdd: (texts: InterestTexts) => Promise<boolean>;
  onClose: () => void;
};

/**
 * One fixed name will do, since there is a single draft of a new interest and not one for each id.
 */
const NAME = 'new-interest';
const EMPTY: InterestTexts = { title: '', description: '' };

export function InterestForm({ isOpen, asked, isBusy, onAdd, onClose }: InterestFormProps) {
  const form = useRef<HTMLFormElement>(null);
  const { values: texts, change, forget, leave } = useForm({ name: NAME, stored: EMPTY });
  const editor = useEditor({ name: NAME, isAsked: isOpen, onClose });
  const title = texts.title.trim();
  // asked is a new object with each press, so the effect runs again even where isOpen was true
  // already: a press on a form that opened by itself still brings the cursor to the title. While
  // nothing is rendered the ref is null and nothing happens.
  useEffect(() => {
    if (isOpen || asked?.isOpen) form.current?.querySelector('input')?.focus();
  }, [isOpen, asked]);

  const close = () => leave(editor.close);
  const submit = async (event: FormEvent) => {
    event.preventDefault();
    // The checks run from left to right, so onAdd is reached only with a title and with no other
    // adding under way. " Tides " is sent as "Tides".
    if (!title || isBusy || !(await onAdd({ title, description: texts.description.trim() }))) return;
    forget();
    editor.close();
  };
  const onKeyDown = (event: KeyboardEvent<HTMLFormElement>) => {
    if (event.key === 'Escape') close();
    const { target, ctrlKey, metaKey } = event;
    // Enter in the title would otherwise submit the form. With Ctrl or Cmd held, or from the
    // description, the key goes on to submitByKey.
    if (event.key === 'Enter' && target instanceof HTMLInputElement && !ctrlKey && !metaKey) {
      // Enter leads on: whoever writes the title may have more to say.
      event.preventDefault();
      form.current?.querySelector('textarea')?.focus();
    } else submitByKey(event);
  };

  // This has to stay below the hooks, which must run in the same order on each render.
  if (!editor.isOpen) return null;
  return (
    <Card label="New interest">
      <form ref={form} onSubmit={submit} onKeyDown={onKeyDown} className="flex flex-col gap-3">
        <TextField
          label="Title"
          placeholder="Interest title (e.g. 'AI consciousness research')"
          value={texts.title}
          onChange={({ target }) => change({ title: target.value })}
        />
        <TextArea
          label="Description"
          rows={2}
          placeholder="Optional description — context, focus, what specifically interests you about this topic"
          value={texts.description}
          onChange={({ target }) => change({ description: target.value })}
        />
        <div className="flex justify-end gap-2">
          <Button look="quiet" onClick={close}>
            Cancel
          </Button>
          <Button look="primary" type="submit" title="Ctrl+Enter" disabled={!title} isBusy={isBusy}>
            Add interest
          </Button>
        </div>
      </form>
    </Card>
  );
}
