import { Button } from '../lib/ui/button.js';
import { TextField } from '../lib/ui/field.js';
import { CRON_PRESETS } from './cron-presets.js';
import type { useCronCheck } from './use-cron-check.js';

type ScheduleFieldProps = {
  schedule: string;
  check: ReturnType<typeof useCronCheck>;
  onChange: (schedule: string) => void;
};

export function ScheduleField({ schedule, check, onChange }: ScheduleFieldProps) {
  return (
    <fieldset>
      <legend className="mb-1.5 font-medium text-ink-soft text-sm">Schedule</legend>
      <div className="mb-2 flex flex-wrap gap-1.5">
        {CRON_PRESETS.map(({ label, cron }) => (
          <Button key={cron} size="small" aria-pressed={cron === schedule} onClick={() => onChange(cron)}>
            {label}
          </Button>
        ))}
      </div>
      <TextField
        label="Cron expression"
        isLabelHidden
        placeholder="cron string (5 fields: minute hour dom month dow)"
        spellCheck={false}
        className="[&_input]:font-mono"
        value={schedule}
        hint={check.text}
        error={check.isValid ? null : check.text}
        onChange={({ target }) => onChange(target.value)}
      />
    </fieldset>
  );
}
