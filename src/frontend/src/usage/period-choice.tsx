import type { UsagePeriod } from '../../../shared/models/usage.js';
import { Button } from '../lib/ui/button.js';

const PERIODS: [period: UsagePeriod, label: string][] = [
  ['today', 'Today'],
  ['7d', 'Last 7 days'],
  ['30d', 'Last 30 days'],
  ['all', 'All time'],
];

export function PeriodChoice({
  period,
  onChange,
}: {
  period: UsagePeriod;
  onChange: (period: UsagePeriod) => void;
}) {
  return (
    <fieldset className="flex items-center gap-2">
      <legend className="float-left mr-3 text-ink-soft text-sm">Time window:</legend>
      {PERIODS.map(([id, label]) => (
        <Button
          key={id}
          size="small"
          look={id === period ? 'primary' : 'secondary'}
          aria-pressed={id === period}
          onClick={() => onChange(id)}
        >
          {label}
        </Button>
      ))}
    </fieldset>
  );
}
