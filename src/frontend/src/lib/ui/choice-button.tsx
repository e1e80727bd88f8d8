import { Check } from 'lucide-react';
import { classNames } from './class-names.js';

type ChoiceButtonProps = {
  type: 'radio' | 'checkbox';
  name?: string;
  label: string;
  count?: number;
  title?: string;
  isChosen: boolean;
  disabled?: boolean;
  onChange: () => void;
};

/** One value of a `Choice` or `MultiChoice`. */
export function ChoiceButton({ label, count, title, isChosen, type, ...input }: ChoiceButtonProps) {
  return (
    <label
      title={title}
      className={classNames(
        'relative flex h-7 cursor-pointer select-none items-center gap-1.5 rounded-md border px-2.5 text-xs transition-colors',
        'has-disabled:pointer-events-none has-disabled:opacity-50 has-focus-visible:outline-2 has-focus-visible:outline-sun has-focus-visible:outline-offset-2',
        isChosen
          ? 'border-ink-faint bg-raised text-ink'
          : 'border-line text-ink-soft hover:border-line-strong hover:text-ink',
      )}
    >
      <input type={type} {...input} checked={isChosen} className="sr-only" />
      {type === 'checkbox' && isChosen && <Check aria-hidden className="-ml-0.5 size-3.5 text-sun" />}
      {label}
      {count !== undefined && (
        // The blank keeps screen readers from reading both as one word.
        <span className="text-ink-faint tabular-nums"> {count.toLocaleString()}</span>
      )}
    </label>
  );
}
