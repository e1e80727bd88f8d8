import { Select } from './select.js';

/** Days as in "2026-03-14", both included; empty where a side is open. */
export type DateRangeValue = { from: string; to: string };

type DateRangeProps = { label: string; value: DateRangeValue; onChange: (value: DateRangeValue) => void };

const PERIODS = [
  { value: '', label: 'Any time' },
  { value: '1', label: 'Today' },
  { value: '7', label: 'Last 7 days' },
  { value: '30', label: 'Last 30 days' },
  { value: '365', label: 'Last 12 months' },
  { value: 'custom', label: 'Between two days' },
];

/** From when to when: a usual period, or two days of the user's choice. */
export function DateRange({ label, value, onChange }: DateRangeProps) {
  const { from, to } = value;
  const period = periodOf(value);

  const choose = (next: string) => {
    if (next === 'custom') onChange({ from: from || dayBefore(29), to: dayBefore(0) });
    else onChange({ from: next && dayBefore(Number(next) - 1), to: '' });
  };

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset's legend cannot stand in one line with its fields
    <div role="group" aria-label={label} className="flex flex-wrap items-center gap-2">
      <Select label={label} isLabelHidden isSmall value={period} options={PERIODS} onChange={choose} />
      {period === 'custom' && (
        <>
          <DayField label="From" value={from} max={to} onChange={(day) => onChange({ from: day, to })} />
          <span aria-hidden className="text-ink-faint text-xs">
            to
          </span>
          <DayField label="To" value={to} min={from} onChange={(day) => onChange({ from, to: day })} />
        </>
      )}
    </div>
  );
}

function DayField({
  label,
  value,
  min,
  max,
  onChange,
}: {
  label: string;
  value: string;
  min?: string;
  max?: string;
  onChange: (day: string) => void;
}) {
  return (
    <input
      type="date"
      aria-label={label}
      value={value}
      min={min || undefined}
      max={max || undefined}
      onChange={(event) => onChange(event.target.value)}
      className="h-7 rounded-md border border-line-strong bg-ground px-2 text-ink-soft text-xs hover:border-ink-faint invalid:border-bad"
    />
  );
}

function periodOf({ from, to }: DateRangeValue): string {
  if (!from && !to) return '';
  const usual = PERIODS.find(
    ({ value }) => Number(value) > 0 && !to && from === dayBefore(Number(value) - 1),
  );
  return usual?.value ?? 'custom';
}

/** The local day so many days ago. */
function dayBefore(days: number): string {
  const date = new Date();
  date.setDate(date.getDate() - days);
  const twoDigits = (part: number) => String(part).padStart(2, '0');
  return [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join('-');
}
