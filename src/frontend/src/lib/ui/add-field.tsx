import { useRef, useState } from 'react';
import { useKeptText } from '../forms/use-form.js';
import { createSaveSequencer } from '../server/save-sequencer.js';
import { Button } from './button.js';
import { type TextState, useTextEntry } from './use-text-entry.js';

type EntryFieldProps = {
  label: string;
  placeholder: string;
  autoFocus?: boolean;
  maxLength?: number;
  /** Adds the text. Where it rejects, the text stays and the reason is shown. */
  onAdd: (text: string) => unknown;
};

/** One line that adds something to the list below it, again and again. The form's name keeps what is being typed. */
export function AddField({ name, ...rest }: EntryFieldProps & { name: string }) {
  return <EntryField entry={useKeptText(name)} {...rest} />;
}

/** As `AddField`, for callers that keep what is being typed themselves, with the rest of their form. */
export function EntryField({
  label,
  placeholder,
  entry,
  autoFocus,
  maxLength,
  onAdd,
}: EntryFieldProps & { entry: TextState }) {
  const field = useRef<HTMLInputElement>(null);
  const [, setText] = entry;
  const [additions] = useState(createSaveSequencer);
  const { error, canCommit, commit, input } = useTextEntry(entry, {
    isRepeated: true,
    onCommit: async (text) => {
      // The field is emptied at once: what is typed from here on is the next entry.
      setText('');
      field.current?.focus();
      try {
        await additions.run(async () => onAdd(text));
      } catch (error) {
        setText((typed) => (typed ? `${text} ${typed}` : text));
        throw error;
      }
    },
  });
  return (
    <div>
      <div className="flex gap-2">
        <input
          ref={field}
          aria-label={label}
          placeholder={placeholder}
          // biome-ignore lint/a11y/noAutofocus: only where adding is what its screen is for
          autoFocus={autoFocus}
          maxLength={maxLength}
          {...input}
          className="h-9 min-w-0 flex-1 rounded-md border border-line-strong bg-ground px-3 text-ellipsis placeholder:text-ink-faint hover:border-ink-faint aria-invalid:border-bad"
        />
        <Button className="h-9!" disabled={!canCommit} onClick={commit}>
          Add
        </Button>
      </div>
      {error && (
        <p role="alert" className="mt-1.5 break-words text-bad text-xs">
          {error}
        </p>
      )}
    </div>
  );
}
