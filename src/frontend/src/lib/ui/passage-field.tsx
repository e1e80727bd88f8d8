import { type KeyboardEvent, useState } from 'react';
import { useForm } from '../forms/use-form.js';
import { REASON_ALONE } from '../server/explain-failure.js';
import { useAttempts } from '../server/use-attempts.js';
import { Button } from './button.js';
import { TextArea } from './field.js';
import { useFocusReturn } from './use-focus-return.js';

type PassageFieldProps = {
  /** Names the form, see `useForm`: what was written under a name is there again when the field opens. */
  name: string;
  label: string;
  start: string;
  /** Takes the text without the blanks around it. Where it rejects, the field stays open with the reason. */
  onSave: (text: string) => Promise<unknown>;
  /** What saving is called here. */
  saveLabel?: string;
  maxLength?: number;
  onClose: () => void;
};

/** A change to a text of no more letters than this is given up without a question: it is soon written again. */
const LINE = 80;

/** Changes a text in its own place, be it a line or a page. Enter saves it, and Shift+Enter begins a new line. */
export function PassageField({
  name,
  label,
  start,
  onSave,
  saveLabel = 'Save',
  maxLength,
  onClose,
}: PassageFieldProps) {
  const form = useForm({ name, stored: { text: start } });
  const { text } = form.values;
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);
  const isSaving = isRunning();
  const { noteFocus, returnFocus } = useFocusReturn();

  const close = () => {
    returnFocus();
    onClose();
  };
  const leave = () =>
    form.leave(close, { isAsked: form.isChanged && (text.length > LINE || text.includes('\n')) });
  const save = async () => {
    const written = text.trim();
    if (written && (await attempt(REASON_ALONE, () => form.save(() => onSave(written))))) close();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Enter' && !event.shiftKey) {
      event.preventDefault();
      void save();
    }
    if (event.key !== 'Escape') return;
    event.stopPropagation();
    leave();
  };

  return (
    <div className="flex flex-col gap-2">
      <TextArea
        label={label}
        isLabelHidden
        autoFocus
        className="[&_textarea]:field-sizing-content [&_textarea]:resize-none"
        value={text}
        maxLength={maxLength}
        readOnly={isSaving}
        error={error}
        onFocus={noteFocus}
        onChange={({ target }) => form.change({ text: target.value })}
        onKeyDown={onKeyDown}
      />
      <div className="flex gap-2">
        <Button size="small" disabled={isSaving || !text.trim()} onFocus={noteFocus} onClick={save}>
          {isSaving && saveLabel === 'Save' ? 'Saving...' : saveLabel}
        </Button>
        <Button size="small" look="quiet" disabled={isSaving} onFocus={noteFocus} onClick={leave}>
          Cancel
        </Button>
      </div>
    </div>
  );
}
