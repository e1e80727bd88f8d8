/*
 * Shows and changes when the daily scan runs. The stored schedule is the only state: the switch
 * and the time hand their changes straight to `save`, with no draft and no save button, and both
 * are disabled while a save is under way.
 */
import { useStoredSettings } from '#lib/settings/use-stored-settings.js';
import { Notice } from '#lib/ui/notice.js';
import { Switch } from '#lib/ui/switch.js';
import { TimeOfDay } from '#lib/ui/time-of-day.js';
import { formatScheduleTime } from '#lib/words/format-times.js';
import type { NewsSchedule } from '#shared/news/news.js';
import { SearchServices } from '../search-services.js';

export function ScheduleSection() {
  // `schedule` is missing until it has loaded. Until then the switch stands at off but is
  // disabled, and no time is shown. `save` takes only the fields that change, such as `enabled`
  // alone from the switch. The next scan is named only while the schedule is enabled and has a
  // time for it, and the last one only beside it.
  const { settings: schedule, error, isSaving, save } = useStoredSettings<NewsSchedule>('/api/news/schedule');

  return (
    <section aria-label="Daily scan schedule" className="flex flex-col gap-3">
      <div>
        <h3 className="font-medium text-ink-soft text-sm">Daily scan schedule</h3>
        <p className="mt-0.5 text-ink-faint text-xs">
          Auto-runs the scan once per day at your chosen time. Skips if you've already scanned manually that
          day. Kestrelbay must be open then: a missed scan is not made up for. Each scan asks a model, which
          costs a little unless it runs on this computer.
        </p>
      </div>
      <SearchServices />
      {error && <Notice tone="bad">{error}</Notice>}
      <Switch
        label="Enable daily scan"
        isOn={schedule?.enabled ?? false}
        disabled={!schedule || isSaving}
        onChange={(enabled) => save({ enabled })}
      />
      {schedule && (
        <TimeOfDay
          hour={schedule.hour}
          minute={schedule.minute}
          disabled={!schedule.enabled || isSaving}
          onChange={save}
        />
      )}
      {schedule?.enabled && schedule.nextScheduledAt && (
        <p className="text-ink-faint text-xs">
          Next scan: {formatScheduleTime(schedule.nextScheduledAt)}
          {schedule.lastScheduledScanAt &&
            ` · Last fire: ${formatScheduleTime(schedule.lastScheduledScanAt)}`}
        </p>
      )}
    </section>
  );
}
