import { useId } from 'react';
import type { Option } from './config-options.js';

type OptionChoiceProps = {
  label: string;
  options: Option[];
  /** Can be none of the options: the assistant has words of its own for some of them. */
  value: string;
  onChange: (value: string) => void;
};

export function OptionChoice({ label, options, value, onChange }: OptionChoiceProps) {
  const name = useId();
  const hint = options.find((option) => option.value === value)?.hint;
  return (
    <fieldset>
      <legend className="mb-1 text-ink-faint text-xs">{label}</legend>
      <div className="flex flex-wrap gap-x-4 gap-y-1.5">
        {options.map((option) => (
          <label
            key={option.value}
            title={option.tooltip}
            className="flex items-center gap-2 has-checked:text-sun"
          >
            <input
              type="radio"
              name={name}
              checked={option.value === value}
              onChange={() => onChange(option.value)}
              className="size-4"
            />
            {option.label}
          </label>
        ))}
      </div>
      {hint && <p className="mt-1 text-ink-faint text-xs italic">{hint}</p>}
    </fieldset>
  );
}
