/*
 * Turns stored settings into a complete nightly plan, and a request's wishes into settings fit to
 * store. Both ways share the same readers, so hours end up within 0 to 23 and minutes within 0 to
 * 59.
 */
import { clamp } from '#shared/values/clamp.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { SettingsValues } from '../../../settings/settings.js';

const DEFAULT_HOUR = 2;
const DEFAULT_MINUTE = 15;

export function readNightlySettings(settings: SettingsValues) {
  const { nightlyScheduleEnabled, nightlyScheduleHour, nightlyScheduleMinute, nightlyMaxGroups } = settings;
  return {
    enabled: nightlyScheduleEnabled !== false,
    hour: readHour(nightlyScheduleHour),
    minute: readMinute(nightlyScheduleMinute ?? DEFAULT_MINUTE),
    maxGroups: nightlyMaxGroups || null,
  };
}

/** Of what a request wants changed, in a form that makes a valid time. */
export function readNightlyChanges({ enabled, hour, minute, maxGroups }: JsonRecord) {
  // What the request leaves out stays out, so the stored value is kept. An hour of "25" becomes
  // 23, a `maxGroups` of -3 or "abc" becomes 1, and 0 or null lifts the limit.
  return {
    ...(enabled !== undefined && { nightlyScheduleEnabled: Boolean(enabled) }),
    ...(hour !== undefined && { nightlyScheduleHour: readHour(hour) }),
    ...(minute !== undefined && { nightlyScheduleMinute: readMinute(minute) }),
    ...(maxGroups !== undefined && {
      nightlyMaxGroups: maxGroups === null || maxGroups === 0 ? null : Math.max(1, readWhole(maxGroups) ?? 0),
    }),
  } satisfies Partial<SettingsValues>;
}

const readHour = (value: unknown) => clamp(readWhole(value) ?? DEFAULT_HOUR, 0, 23);
/**
 * An unreadable minute becomes 0; the default of 15 is only for a missing one.
 */
const readMinute = (value: unknown) => clamp(readWhole(value) ?? 0, 0, 59);

function readWhole(value: unknown): number | undefined {
  // Reads leading digits only: "7.9" gives 7, while null or an empty text gives undefined.
  const number = Number.parseInt(String(value), 10);
  return Number.isNaN(number) ? undefined : number;
}
