import { Plus } from 'lucide-react';
import { classNames } from '#lib/ui/class-names.js';
import { FactEditor } from './fact-editor.js';
import { describeItem, type ProfileField } from './profile-editor-fields.js';
import { useFieldSuggestion } from './use-field-suggestion.js';
import type { ProfileEditor } from './use-profile-editor.js';

/** The first ones stand for themselves, without a name beside them. */
const LOOKS = {
  title: 'font-semibold text-3xl leading-10',
  lead: 'text-ink-soft text-lg',
  plain: 'text-base',
};

export type ProfileFactProps = {
  field: ProfileField;
  label: string;
  editor: ProfileEditor;
  look?: keyof typeof LOOKS;
  /** The user wants to change it. What they have changed and not saved stays open in any case. */
  isAsked: boolean;
  onAsk: () => void;
  onLeave: () => void;
  onSave: () => void;
};

/** What is known in one field, to read; a click changes it where it stands. */
export function ProfileFact(props: ProfileFactProps) {
  const { field, label, editor, look = 'plain', isAsked, onAsk } = props;
  const errand = useFieldSuggestion(field, editor);
  const value = editor.readField(field);
  if (isAsked || editor.isEdited(field) || errand.suggestion.isRunning) {
    return <FactEditor {...props} {...errand} />;
  }
  if (value.length === 0) {
    return (
      <button
        type="button"
        title={field.prompt}
        onClick={onAsk}
        className="order-1 -mx-2 flex w-fit items-center gap-1.5 self-start rounded-md px-2 py-1 text-left text-ink-faint text-sm hover:bg-raised hover:text-ink"
      >
        <Plus aria-hidden className="size-3.5 shrink-0" /> {label}
      </button>
    );
  }
  return (
    <button
      type="button"
      title={`Change: ${label}`}
      aria-label={`${label}: ${[value].flat().map(describeItem).join(', ')}`}
      onClick={onAsk}
      className="-mx-2 flex min-w-0 flex-col items-start gap-1 self-start rounded-md px-2 py-1 text-left hover:bg-raised"
    >
      {look === 'plain' && <span className="text-ink-faint text-xs">{label}</span>}
      {typeof value === 'string' ? (
        <span className={classNames('min-w-0 max-w-full break-words', LOOKS[look])}>{startLarge(value)}</span>
      ) : (
        <span className="flex flex-wrap gap-1.5 py-0.5">
          {value.map((item, index) => (
            <span
              // biome-ignore lint/suspicious/noArrayIndexKey: items may say the same
              key={index}
              className="min-w-0 break-words rounded-full border border-line-strong/60 px-2.5 text-sm leading-6"
            >
              {describeItem(item)}
            </span>
          ))}
        </span>
      )}
    </button>
  );
}

/** But "iPad" stays as it is. */
function startLarge(text: string): string {
  return /^\p{Ll}+\p{Lu}/u.test(text) ? text : text.charAt(0).toUpperCase() + text.slice(1);
}
