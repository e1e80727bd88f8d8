import { Choice, type ChoiceOption } from '#lib/ui/choice.js';
import type { UsagePeriod } from '#shared/models/usage.js';

const PERIODS: ChoiceOption<UsagePeriod>[] = [
  { value: 'today', label: 'Today' },
  { value: '7d', label: 'Last 7 days' },
  { value: '30d', label: 'Last 30 days' },
  { value: 'all', label: 'All time' },
];

type PeriodChoiceProps = { period: UsagePeriod; onChange: (period: UsagePeriod) => void };

export function PeriodChoice({ period, onChange }: PeriodChoiceProps) {
  return <Choice label="Time window:" options={PERIODS} value={period} onChange={onChange} />;
}
