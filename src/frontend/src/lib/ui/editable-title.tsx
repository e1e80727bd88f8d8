import { Pencil } from 'lucide-react';
import { useRef, useState } from 'react';
import { classNames } from '../class-names.js';
import { useTextEntry } from './use-text-entry.js';

type EditableTitleProps = {
  /** What the title names, as in "Page title". */
  label: string;
  title: string;
  /** Stands for a title that is still missing. */
  placeholder: string;
  /** Where it rejects, the field stays open with the reason. */
  onSave: (title: string) => unknown;
  /** Smaller, for titles within a card. */
  isSmall?: boolean;
};

/** A heading that a click turns into a field. Enter or leaving it saves, Escape brings the old title back. */
export function EditableTitle({ label, title, placeholder, onSave, isSmall }: EditableTitleProps) {
  const [isEditing, setIsEditing] = useState(false);
  const [wasLeftByKey, setWasLeftByKey] = useState(false);
  const look = isSmall ? 'text-base leading-7' : 'text-xl leading-8';
  const Heading = isSmall ? 'h3' : 'h2';

  if (isEditing) {
    return (
      <TitleField
        label={label}
        title={title}
        placeholder={placeholder}
        look={look}
        onSave={onSave}
        onClose={(byKey) => {
          setWasLeftByKey(byKey);
          setIsEditing(false);
        }}
      />
    );
  }
  return (
    <Heading className={classNames('flex min-w-0 font-semibold', look)}>
      <button
        type="button"
        // biome-ignore lint/a11y/noAutofocus: it takes the place of the field that had the focus
        autoFocus={wasLeftByKey}
        title={`Change the ${label.toLowerCase()}`}
        onClick={() => setIsEditing(true)}
        className="group/title -mx-2 flex min-w-0 items-center gap-2 rounded-md border border-transparent px-2 text-left hover:border-line-strong"
      >
        <span className={classNames('truncate', !title && 'text-ink-faint')}>{title || placeholder}</span>
        <Pencil
          aria-hidden
          className="size-4 shrink-0 text-ink-faint opacity-0 group-hover/title:opacity-100"
        />
      </button>
    </Heading>
  );
}

function TitleField({
  label,
  title,
  placeholder,
  look,
  onSave,
  onClose,
}: Omit<EditableTitleProps, 'isSmall'> & { look: string; onClose: (byKey: boolean) => void }) {
  const field = useRef<HTMLInputElement>(null);
  const close = () => onClose(document.activeElement === field.current);
  const { trimmed, error, isBusy, commit, input } = useTextEntry({
    start: title,
    onCommit: async (next) => {
      if (next !== title) await onSave(next);
      close();
    },
    onCancel: close,
    onEmpty: close,
  });
  return (
    <div className="min-w-0 flex-1">
      <input
        ref={field}
        // biome-ignore lint/a11y/noAutofocus: the user has just asked for this field
        autoFocus
        aria-label={label}
        placeholder={placeholder}
        readOnly={isBusy}
        onFocus={(event) => event.target.select()}
        // What could not be saved stays, until the user says what shall become of it.
        onBlur={() => !error && (trimmed ? commit() : close())}
        {...input}
        className={classNames(
          '-mx-2 w-[calc(100%+1rem)] rounded-md border border-line-strong bg-ground px-2 font-semibold placeholder:text-ink-faint aria-invalid:border-bad',
          look,
        )}
      />
      {error && (
        <p role="alert" className="mt-1.5 break-words text-bad text-xs">
          {error}
        </p>
      )}
    </div>
  );
}
