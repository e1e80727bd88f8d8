/*
 * Lets the user set one cron string through three controls that all read the same `schedule` prop
 * and hand a whole new string to `onChange`. Nothing is stored here: the parent keeps the string
 * and passes it back, so a preset press also moves the day list and the text field. The verdict in
 * `check` comes from the parent too, and is shown below the text field as a hint or as an error.
 */
import { Button } from '#lib/ui/button.js';
import { TextField } from '#lib/ui/field.js';
import { Select } from '#lib/ui/select.js';
import { TimeOfDay } from '#lib/ui/time-of-day.js';
import { CRON_PRESETS } from './cron-presets.js';
import { DAYS, readRhythm, writeRhythm } from './rhythms.js';
import type { useCronCheck } from './use-cron-check.js';

type ScheduleFieldProps = {
  schedule: string;
  check: ReturnType<typeof useCronCheck>;
  onChange: (schedule: string) => void;
};

/**
 * The time taken when days are picked while the schedule has no readable rhythm. It is spread
 * first, so the hour and minute of an existing rhythm win over 08:00.
 */
const MORNING = { hour: 8, minute: 0 };

/** Three ways to say when a task runs: by a button, by days and a time, and by five fields for all the rest. */
export function ScheduleField({ schedule, check, onChange }: ScheduleFieldProps) {
  // Empty when the cron string does not fit days and a time. The day list then falls back to its
  // placeholder and the time control is left out.
  const rhythm = readRhythm(schedule);
  return (
    <fieldset className="flex flex-col gap-2.5">
      <legend className="mb-1.5 font-medium text-ink-soft text-sm">Schedule</legend>
      <div className="flex flex-wrap gap-1.5">
        {CRON_PRESETS.map(({ label, cron }) => (
          <Button
            key={cron}
            size="small"
            className="aria-pressed:border-ink-faint aria-pressed:bg-line"
            aria-pressed={cron === schedule}
            onClick={() => onChange(cron)}
          >
            {label}
          </Button>
        ))}
      </div>
      <div className="flex min-h-7 flex-wrap items-center gap-x-4 gap-y-2">
        <Select
          label="Days"
          isLabelHidden
          isSmall
          className="w-60"
          placeholder="On other days…"
          value={rhythm?.days ?? ''}
          options={DAYS}
          onChange={(days) => onChange(writeRhythm({ ...MORNING, ...rhythm, days }))}
        />
        {rhythm && (
          <TimeOfDay {...rhythm} onChange={(time) => onChange(writeRhythm({ ...rhythm, ...time }))} />
        )}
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
