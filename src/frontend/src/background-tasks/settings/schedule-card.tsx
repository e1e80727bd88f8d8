/*
 * Shows the card on which the user sets when background work starts by itself. Its three parts,
 * the nightly schedule, the dream cycle and the catch-up after the start, each read and write a
 * route of their own through usePostedSettings, so one that cannot be read does not hide the other
 * two. A control passes `change` only the fields it alters. The values that the hook then gives
 * back decide which further controls appear.
 */
import { Card } from '#lib/ui/card.js';
import { Checkbox } from '#lib/ui/checkbox.js';
import { Folded } from '#lib/ui/folded.js';
import { Notice } from '#lib/ui/notice.js';
import { NumberField } from '#lib/ui/number-field.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { LoadingState } from '#lib/ui/states.js';
import { Switch } from '#lib/ui/switch.js';
import { TimeOfDay } from '#lib/ui/time-of-day.js';
import { formatScheduleTime } from '#lib/words/format-times.js';
import { useNights } from '#lib/work/use-dream-nights.js';
import type { NightlySchedule, StartupProcessing } from '#shared/jobs/nightly.js';
import type { DreamSettings } from '#shared/memory/dream-cycle.js';
import { SchedulingTips } from './scheduling-tips.js';
import { usePostedSettings } from './use-posted-settings.js';

export const SCHEDULE_PATH = '/api/settings/nightly-schedule';
/**
 * Ticking the limit takes maxGroups from null, which means no limit, to 10, and the number field
 * appears with that value. Unticking posts null, so a limit of 25 is forgotten, and ticking again
 * starts from 10.
 */
const DEFAULT_GROUP_LIMIT = 10;

/** When work begins by itself. */
export function ScheduleCard() {
  const nightly = usePostedSettings<NightlySchedule>(SCHEDULE_PATH);
  // TimeOfDay gets `change` itself, so what it reports must be a part of the schedule. A second
  // argument from it would be sent as the request's body in place of the first.
  const { settings: schedule, change } = nightly;
  // Only a plain false adds the condition to the hint. Any other answer, undefined included,
  // leaves the next run stated without it.
  const waitsForModel = useNights() === false;
  return (
    <Card title="When it happens">
      <div className="flex flex-col gap-5">
        {!schedule &&
          (nightly.error ? (
            <Notice tone="bad">The schedule could not be read. {nightly.error}</Notice>
          ) : (
            <LoadingState />
          ))}
        {schedule && (
          <div className="flex flex-col gap-3">
            <Switch
              label="Every night"
              hint={
                schedule.enabled && schedule.scheduledAt
                  ? `Next run: ${formatScheduleTime(schedule.scheduledAt)}${waitsForModel ? ', if a model may do it by then: see “Who does it”' : ''}`
                  : 'Sums up memories that are some days old, and makes them findable.'
              }
              isOn={schedule.enabled}
              onChange={(enabled) => change({ enabled })}
            />
            {schedule.enabled && (
              <>
                <TimeOfDay hour={schedule.hour} minute={schedule.minute} onChange={change} />
                <Checkbox
                  label="Limit how much one night sums up"
                  isChecked={schedule.maxGroups !== null}
                  onChange={(isLimited) => change({ maxGroups: isLimited ? DEFAULT_GROUP_LIMIT : null })}
                />
                {schedule.maxGroups !== null && (
                  <NumberField
                    label="Memos a night"
                    range={{ min: 1, max: 1000 }}
                    value={schedule.maxGroups}
                    onCommit={(maxGroups) => change({ maxGroups })}
                  />
                )}
              </>
            )}
          </div>
        )}
        <DreamNights />
        <StartupSwitch />
        <Folded label="Tips for reliable scheduling">
          <SchedulingTips />
        </Folded>
      </div>
    </Card>
  );
}

function DreamNights() {
  const { settings, change } = usePostedSettings<DreamSettings>('/api/jobs/dream/settings');
  // Nothing is shown until the settings are there, and nothing if they cannot be read: the error
  // is not taken from the hook here.
  if (!settings) return null;
  const { enabled, frequencyNights, lastRunAt } = settings;
  return (
    <div className="flex flex-col gap-3">
      <Switch
        label="Dream Cycle at night"
        hint={
          lastRunAt ? (
            <>
              Last run <RelativeTime time={lastRunAt} />
            </>
          ) : (
            'Sets aside worthless memories after the nightly summaries.'
          )
        }
        isOn={enabled}
        onChange={(isOn) => change({ enabled: isOn })}
      />
      {enabled && (
        <NumberField
          label="Once in how many nights"
          range={{ min: 1, max: 365 }}
          value={frequencyNights}
          onCommit={(nights) => change({ frequencyNights: nights })}
        />
      )}
    </div>
  );
}

function StartupSwitch() {
  // Until the stored value is known the switch stands at off and is disabled, so that nobody
  // changes a state they have not been shown.
  const { settings, change } = usePostedSettings<StartupProcessing>('/api/settings/auto-process');
  return (
    <Switch
      label="After the start"
      hint="Catches up soon after Kestrelbay is opened."
      isOn={settings?.enabled ?? false}
      disabled={!settings}
      onChange={(enabled) => change({ enabled })}
    />
  );
}
