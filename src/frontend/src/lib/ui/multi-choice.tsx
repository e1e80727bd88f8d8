/*
 * Draws a labelled group of checkboxes and holds no state of its own: each click hands the caller
 * a new array, and the boxes change once that comes back as `values`.
 */
import type { ChoiceProps } from './choice.js';
import { ChoiceButton } from './choice-button.js';

type MultiChoiceProps<Value extends string> = Omit<ChoiceProps<Value>, 'value' | 'onChange' | 'disabled'> & {
  values: readonly Value[];
  onChange: (values: Value[]) => void;
};

/** Any number of a few values, all in sight. */
export function MultiChoice<Value extends string>({
  label,
  isLabelHidden,
  options,
  values,
  onChange,
}: MultiChoiceProps<Value>) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset's legend cannot stand in one line with the values
    <div role="group" aria-label={label} className="flex flex-wrap items-center gap-1">
      {!isLabelHidden && (
        <span aria-hidden className="mr-1 text-ink-faint text-xs">
          {label}
        </span>
      )}
      {options.map((option) => {
        // Chosen values keep the order in which they were ticked, not that of the options: with
        // "a" and "c" chosen, ticking "b" hands on "a", "c", "b". The caller's array is never
        // changed in place.
        const isChosen = values.includes(option.value);
        return (
          <ChoiceButton
            key={option.value}
            {...option}
            type="checkbox"
            isChosen={isChosen}
            onChange={() =>
              onChange(
                isChosen ? values.filter((value) => value !== option.value) : [...values, option.value],
              )
            }
          />
        );
      })}
    </div>
  );
}
