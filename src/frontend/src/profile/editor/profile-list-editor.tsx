import { X } from 'lucide-react';
import { useRemoval } from '#lib/forms/use-removal.js';
import { EntryField } from '#lib/ui/add-field.js';
import type { TextState } from '#lib/ui/use-text-entry.js';
import { describeItem } from './profile-editor-fields.js';

type ProfileListEditorProps = {
  label: string;
  value: unknown[];
  onChange: (value: unknown[]) => void;
  /** The next item, while it is typed. */
  entry: TextState;
  /** The user has just opened it to write. */
  isAsked: boolean;
  /** An item as it might read, for who has none yet. */
  example?: string;
  /** Longer lists are shown whole, but get no more items. */
  max: number;
};

export function ProfileListEditor({
  label,
  value,
  onChange,
  entry,
  isAsked,
  example,
  max,
}: ProfileListEditorProps) {
  const remove = useRemoval({ entries: value, onChange, nameOf: describeItem, max });
  return (
    <div className="flex flex-col gap-2">
      {value.length === 0 ? (
        <p className="text-ink-faint text-sm">
          (empty — add items below){example && ` For example: ${example}`}
        </p>
      ) : (
        <ul aria-label={label} className="flex flex-wrap gap-1.5">
          {value.map((item, index) => (
            <li
              // biome-ignore lint/suspicious/noArrayIndexKey: items may say the same
              key={index}
              className="flex min-w-0 items-start rounded-sm bg-raised pl-2 text-ink-soft text-sm leading-6"
            >
              <span className="min-w-0 break-words">{describeItem(item)}</span>
              <button
                type="button"
                aria-label={`Remove ${describeItem(item)}`}
                title="Remove"
                onClick={() => remove(index)}
                className="flex size-6 shrink-0 items-center justify-center rounded-sm text-ink-faint hover:bg-line hover:text-ink [&_svg]:size-3.5"
              >
                <X />
              </button>
            </li>
          ))}
        </ul>
      )}
      {value.length < max ? (
        <EntryField
          label={`Add to ${label}`}
          entry={entry}
          autoFocus={isAsked}
          placeholder="Add an item and press Enter…"
          onAdd={(item) => onChange([...value, item])}
        />
      ) : (
        <p className="text-ink-faint text-sm">Maximum {max} items.</p>
      )}
    </div>
  );
}
