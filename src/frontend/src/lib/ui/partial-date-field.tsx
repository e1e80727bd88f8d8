/*
 * Lets the user choose how precise a date is and shows a digits field for each part which that
 * precision calls for. The value stays with the caller, and each change hands on a copy with one
 * property replaced. The parts are passed on as typed, so they may be incomplete or out of range
 * here.
 */
import { Choice } from './choice.js';
import { DigitsInput } from './digits-input.js';
import type { DatePrecision, PartialDate } from './partial-date.js';

type PartialDateFieldProps = {
  /** What the date is of, for screen readers. */
  label: string;
  value: PartialDate;
  onChange: (value: PartialDate) => void;
  disabled?: boolean;
};

const PRECISIONS = (['day', 'month', 'year'] as const).map((value) => ({ value, label: value }));

/**
 * The order is that on the screen. The length of a placeholder is also the `length` given to its
 * input, 4 for "YYYY" and 2 for "MM", so a placeholder cannot be reworded freely. `as const` keeps
 * each `part` a literal, which lets it index the value.
 */
const PARTS = [
  { part: 'year', label: 'Year', placeholder: 'YYYY', width: 'w-16', shownFor: ['day', 'month', 'year'] },
  { part: 'month', label: 'Month', placeholder: 'MM', width: 'w-12', shownFor: ['day', 'month'] },
  { part: 'day', label: 'Day', placeholder: 'DD', width: 'w-12', shownFor: ['day'] },
] as const satisfies { part: string; shownFor: DatePrecision[]; [key: string]: unknown }[];

/** A date of which perhaps only the year or month is known. */
export function PartialDateField({ label, value, onChange, disabled }: PartialDateFieldProps) {
  // With "month", the year and month remain, and a day typed earlier stays in `value` unseen. The
  // cast is for the compiler alone: `includes` on a list of only "day" would not accept the other
  // precisions.
  const shown = PARTS.filter(({ shownFor }) => (shownFor as readonly string[]).includes(value.precision));
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset's legend cannot stand in one line with its fields
    <div role="group" aria-label={label} className="flex flex-wrap items-center gap-x-4 gap-y-2">
      <Choice
        label="Precision"
        isLabelHidden
        options={PRECISIONS}
        value={value.precision}
        disabled={disabled}
        onChange={(precision) => onChange({ ...value, precision })}
      />
      <div className="flex items-center gap-1.5">
        {shown.map(({ part, label: partLabel, placeholder, width }, index) => (
          <span key={part} className="flex items-center gap-1.5 text-ink-faint">
            {index > 0 && <span aria-hidden>-</span>}
            <DigitsInput
              aria-label={partLabel}
              placeholder={placeholder}
              value={value[part]}
              disabled={disabled}
              length={placeholder.length}
              onChange={(digits) => onChange({ ...value, [part]: digits })}
              className={`${width} h-7`}
            />
          </span>
        ))}
      </div>
    </div>
  );
}
