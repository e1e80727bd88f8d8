import { useId } from 'react';
import { ChoiceButton } from './choice-button.js';

export type ChoiceOption<Value extends string> = {
  value: Value;
  label: string;
  /** How many items a list would show with this value. */
  count?: number;
  title?: string;
};

export type ChoiceProps<Value extends string> = {
  label: string;
  isLabelHidden?: boolean;
  options: readonly ChoiceOption<Value>[];
  value: Value;
  onChange: (value: Value) => void;
  disabled?: boolean;
};

/** One of a few values, all in sight. Longer lists are a `Select`, choices that need explaining `ChoiceCards`. */
export function Choice<Value extends string>({
  label,
  isLabelHidden,
  options,
  value,
  onChange,
  disabled,
}: ChoiceProps<Value>) {
  const name = useId();
  return (
    <div role="radiogroup" aria-label={label} className="flex flex-wrap items-center gap-1">
      {!isLabelHidden && (
        <span aria-hidden className="mr-1 text-ink-faint text-xs">
          {label}
        </span>
      )}
      {options.map((option) => (
        <ChoiceButton
          key={option.value}
          {...option}
          type="radio"
          name={name}
          isChosen={option.value === value}
          disabled={disabled}
          onChange={() => onChange(option.value)}
        />
      ))}
    </div>
  );
}
