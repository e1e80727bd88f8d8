import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { Button } from '../lib/ui/button.js';
import { Card } from '../lib/ui/card.js';
import { TextArea, TextField } from '../lib/ui/field.js';
import type { InterestTexts } from './use-interests.js';

type InterestFormProps = {
  isOpen: boolean;
  isBusy: boolean;
  /** Gives whether it could be added. */
  onAdd: (texts: InterestTexts) => Promise<boolean>;
  onClose: () => void;
};

const EMPTY: InterestTexts = { title: '', description: '' };

export function InterestForm({ isOpen, isBusy, onAdd, onClose }: InterestFormProps) {
  const form = useRef<HTMLDivElement>(null);
  const [texts, setTexts] = useState(EMPTY);
  const title = texts.title.trim();
  useEffect(() => {
    if (isOpen) form.current?.querySelector('input')?.focus();
  }, [isOpen]);

  const close = () => {
    setTexts(EMPTY);
    onClose();
  };
  const submit = async () => {
    if (!title || isBusy) return;
    if (await onAdd({ title, description: texts.description.trim() })) close();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Enter' && (event.ctrlKey || event.metaKey)) void submit();
    if (event.key === 'Escape') close();
  };

  if (!isOpen) return null;
  return (
    <Card label="New interest">
      <div ref={form} className="flex flex-col gap-3">
        <TextField
          label="Title"
          placeholder="Interest title (e.g. 'AI consciousness research')"
          value={texts.title}
          onChange={({ target }) => setTexts({ ...texts, title: target.value })}
          onKeyDown={onKeyDown}
        />
        <TextArea
          label="Description"
          rows={2}
          placeholder="Optional description — context, focus, what specifically interests you about this topic"
          value={texts.description}
          onChange={({ target }) => setTexts({ ...texts, description: target.value })}
        />
        <div className="flex justify-end gap-2">
          <Button look="quiet" onClick={close}>
            Cancel
          </Button>
          <Button disabled={!title} isBusy={isBusy} onClick={submit}>
            Add interest
          </Button>
        </div>
      </div>
    </Card>
  );
}
