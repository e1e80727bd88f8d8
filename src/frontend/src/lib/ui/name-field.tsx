import { Check, X } from 'lucide-react';
import { type MouseEvent, type ReactNode, type RefObject, useState } from 'react';
import { IconButton } from './button.js';
import { useFocusReturn } from './use-focus-return.js';
import { useTextEntry } from './use-text-entry.js';

export type NameFieldProps = {
  label: string;
  /** The present name, where there is one. */
  start?: string;
  placeholder?: string;
  icon?: ReactNode;
  /** What the button with the check mark is called. */
  commitLabel?: string;
  /** Where it rejects, the field stays open with the reason. */
  onCommit: (name: string) => unknown;
  onCancel: () => void;
  /** Lets Enter in an empty field cancel; else it does nothing there. */
  cancelsWhenEmpty?: boolean;
  /** Gets the focus when the field is gone. Without, the list that it stands in does. */
  list?: RefObject<HTMLElement | null>;
};

/** Names something in its own place: Enter takes the name, Escape leaves all as it was. */
export function NameField({
  label,
  start = '',
  placeholder,
  icon,
  commitLabel = 'Save',
  onCommit,
  onCancel,
  cancelsWhenEmpty,
  list,
}: NameFieldProps) {
  const { noteFocus, returnFocus } = useFocusReturn(list);
  const cancel = () => {
    returnFocus();
    onCancel();
  };
  const { error, canCommit, commit, input } = useTextEntry(useState(start), {
    onCommit: async (name) => {
      await onCommit(name);
      returnFocus();
    },
    onCancel: cancel,
    onEmpty: cancelsWhenEmpty ? cancel : undefined,
  });
  const keepFocus = (event: MouseEvent) => event.preventDefault();
  return (
    <div className="flex min-w-0 flex-1 items-start gap-1">
      {icon && <span className="flex h-7 items-center pr-1 text-ink-faint [&_svg]:size-4">{icon}</span>}
      <div className="min-w-0 flex-1">
        <input
          // biome-ignore lint/a11y/noAutofocus: the user has just asked for this field
          autoFocus
          aria-label={label}
          placeholder={placeholder}
          onFocus={(event) => {
            event.target.select();
            noteFocus(event);
          }}
          {...input}
          className="h-7 w-full rounded-sm border border-line-strong bg-ground px-2 text-sm -outline-offset-1 placeholder:text-ink-faint aria-invalid:border-bad"
        />
        {error && (
          <p role="alert" className="break-words py-1 text-bad text-xs">
            {error}
          </p>
        )}
      </div>
      <IconButton
        label={commitLabel}
        size="small"
        disabled={!canCommit}
        onMouseDown={keepFocus}
        onClick={commit}
      >
        <Check />
      </IconButton>
      <IconButton label="Cancel" size="small" onMouseDown={keepFocus} onClick={cancel}>
        <X />
      </IconButton>
    </div>
  );
}
