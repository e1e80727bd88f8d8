/*
 * Shows and edits when scans run by themselves. The settings and the means to save them come from
 * the caller as `schedule`, and each control saves only its own part at once. Until the settings
 * are there, only the switch is shown, disabled, with an error if there is one. The cadence can be
 * changed while the schedule is off; the day and the time cannot.
 */
import type { useStoredSettings } from '#lib/settings/use-stored-settings.js';
import { Choice } from '#lib/ui/choice.js';
import { Notice } from '#lib/ui/notice.js';
import { Select } from '#lib/ui/select.js';
import { Switch } from '#lib/ui/switch.js';
import { TimeOfDay } from '#lib/ui/time-of-day.js';
import { formatScheduleTime } from '#lib/words/format-times.js';
import type { TrendSchedule } from '#shared/news/twitter-trends.js';

/**
 * The order matters, as the position is what is saved as `dayOfWeek`: 0 for Sunday up to 6 for
 * Saturday. The select works with texts, so Wednesday is offered as '3' and turned back into 3
 * when chosen.
 */
const WEEKDAY_NAMES = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];

/**
 * Takes its type from the hook itself, so it follows whatever the hook returns for these settings.
 * The hook is imported as a type only and is called by the parent.
 */
type TrendScheduleSectionProps = { schedule: ReturnType<typeof useStoredSettings<TrendSchedule>> };

export function TrendScheduleSection({ schedule }: TrendScheduleSectionProps) {
  const { settings, error, isSaving, save } = schedule;
  // Missing settings count as switched off, so this is true before they have loaded as well. It is
  // for the day and the time; the cadence looks at `isSaving` alone.
  const isLocked = !settings?.enabled || isSaving;
  return (
    <section aria-label="Scan schedule" className="flex flex-col gap-3">
      <Switch
        label="Scan on a schedule"
        hint="Kestrelbay must be open then: a missed scan is not made up for."
        isOn={settings?.enabled ?? false}
        disabled={!settings || isSaving}
        onChange={(enabled) => save({ enabled })}
      />
      {error && <Notice tone="bad">{error}</Notice>}
      {settings && (
        <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
          <Choice
            label="How often"
            isLabelHidden
            options={[
              { value: 'weekly', label: 'Weekly' },
              { value: 'daily', label: 'Daily' },
            ]}
            value={settings.cadence}
            // Also while it is off: the estimate follows it.
            disabled={isSaving}
            onChange={(cadence) => save({ cadence })}
          />
          {settings.cadence === 'weekly' && (
            <Select
              label="Day of the week"
              isLabelHidden
              isSmall
              value={String(settings.dayOfWeek)}
              options={WEEKDAY_NAMES.map((label, day) => ({ value: String(day), label }))}
              disabled={isLocked}
              onChange={(day) => save({ dayOfWeek: Number(day) })}
            />
          )}
          <TimeOfDay hour={settings.hour} minute={settings.minute} disabled={isLocked} onChange={save} />
        </div>
      )}
      {settings?.enabled && settings.nextScheduledAt && (
        <p className="text-ink-faint text-xs">
          Next scan: {formatScheduleTime(settings.nextScheduledAt)}
          {settings.lastScheduledScanAt &&
            ` · Last scan: ${formatScheduleTime(settings.lastScheduledScanAt)}`}
        </p>
      )}
    </section>
  );
}
