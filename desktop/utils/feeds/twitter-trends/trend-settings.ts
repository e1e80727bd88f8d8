/*
 * Keeps the trend settings in one JSON file under the profile root. Reads and updates both open it
 * through `openSettingsFile`, so the same parser fills in defaults field by field. Reading falls
 * back to the defaults on failure, while an update lets its failure reach the caller.
 */
import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import type { TwitterTrendSettings } from '#shared/news/twitter-trends.js';
import { isRecord, textOf } from '#shared/values/unknown-values.js';
import { requireProfileRoot } from '../../system/profiles/profile-root.js';
import { readTimePart } from '../news/news-settings.js';

type Paths = { memoryPath: string };

const MONDAY = 1;
const DEFAULT_HOUR = 7;

/** Missing and unreadable settings are the defaults. */
export async function readTwitterSettings(resolvedPaths: Paths): Promise<TwitterTrendSettings> {
  return openSettingsFile(resolvedPaths)
    .read()
    .catch(() => parseSettings({}));
}

/** Changes only what is named, whatever else changes the settings at the same time. */
export function updateTwitterSettings(
  resolvedPaths: Paths,
  changes: Partial<TwitterTrendSettings>,
): Promise<TwitterTrendSettings> {
  // The changes are laid over the settings that `update` hands in, not over a copy read earlier. A
  // key that is present but undefined still overwrites.
  return openSettingsFile(resolvedPaths).update((settings) => ({ ...settings, ...changes }));
}

/** Those that scans are made for: all of them, unless the user has chosen some. */
export function selectInterests<Interest extends { id: string }>(
  interests: Interest[],
  { includedInterestIds: ids }: Pick<TwitterTrendSettings, 'includedInterestIds'>,
): Interest[] {
  // Null and an empty list both mean all interests. A list whose ids match none of the interests
  // selects nothing, not everything.
  return ids?.length ? interests.filter(({ id }) => ids.includes(id)) : interests;
}

/** The ids in a list from outside. */
export function readInterestIds(list: unknown[]): string[] {
  // Numbers become text, and null, undefined and empty entries drop out: [7, null, 'a'] gives
  // ['7', 'a'].
  return list.map((id) => String(id ?? '')).filter(Boolean);
}

function openSettingsFile(resolvedPaths: Paths) {
  return createJsonFile<TwitterTrendSettings>({
    path: join(requireProfileRoot(resolvedPaths), 'twitter-settings.json'),
    parse: parseSettings,
    empty: () => parseSettings({}),
  });
}

/**
 * Only a value that is no record throws. A bad field costs just that field: a `scheduleCadence` of
 * 'monthly' becomes 'weekly', and the rest stays.
 */
function parseSettings(value: unknown): TwitterTrendSettings {
  if (!isRecord(value)) throw new Error('Not settings of the trends');
  const { includedInterestIds, feedBasedScan, externalSearchEnabled } = value;
  // The time parts use `??` and not `||`, because 0 is a valid weekday, hour and minute and must
  // not turn into the default.
  return {
    version: 1,
    directive: textOf(value.directive),
    lastUpdated: textOf(value.lastUpdated) || null,
    scheduleEnabled: value.scheduleEnabled === true,
    scheduleCadence: value.scheduleCadence === 'daily' ? 'daily' : 'weekly',
    scheduleDayOfWeek: readTimePart(value.scheduleDayOfWeek, 6) ?? MONDAY,
    scheduleHour: readTimePart(value.scheduleHour, 23) ?? DEFAULT_HOUR,
    scheduleMinute: readTimePart(value.scheduleMinute, 59) ?? 0,
    lastScheduledScanAt: textOf(value.lastScheduledScanAt) || null,
    ...(textOf(value.scheduleChangedAt) && { scheduleChangedAt: textOf(value.scheduleChangedAt) }),
    includedInterestIds: Array.isArray(includedInterestIds) ? readInterestIds(includedInterestIds) : null,
    feedBasedScan: typeof feedBasedScan === 'boolean' ? feedBasedScan : true,
    externalSearchEnabled: typeof externalSearchEnabled === 'boolean' ? externalSearchEnabled : false,
  };
}
