import { type ReactNode, useId } from 'react';

type ChoiceCard<Value extends string> = { value: Value; label: string; detail: ReactNode; icon?: ReactNode };

/** One of a few values that each need a word of explanation. */
export function ChoiceCards<Value extends string>({
  label,
  options,
  value,
  onChange,
  disabled,
}: {
  label: string;
  options: readonly ChoiceCard<Value>[];
  value: Value;
  onChange: (value: Value) => void;
  disabled?: boolean;
}) {
  const name = useId();
  return (
    <fieldset disabled={disabled}>
      <legend className="mb-1.5 font-medium text-ink-soft text-sm">{label}</legend>
      <div className="grid grid-cols-[repeat(auto-fit,minmax(12.5rem,1fr))] gap-2">
        {options.map((option) => (
          <label
            key={option.value}
            className="flex cursor-pointer gap-3 rounded-md border border-line-strong bg-ground px-3 py-2.5 hover:border-ink-faint has-checked:border-sun has-checked:bg-raised has-focus-visible:outline-2 has-focus-visible:outline-sun has-focus-visible:outline-offset-2 has-disabled:opacity-50"
          >
            <input
              type="radio"
              name={name}
              className="sr-only"
              checked={option.value === value}
              onChange={() => onChange(option.value)}
            />
            {option.icon && <span className="pt-0.5 text-ink-faint [&_svg]:size-4">{option.icon}</span>}
            <span className="min-w-0">
              <span className="block font-medium text-sm">{option.label}</span>
              <span className="block text-ink-faint text-xs">{option.detail}</span>
            </span>
          </label>
        ))}
      </div>
    </fieldset>
  );
}
