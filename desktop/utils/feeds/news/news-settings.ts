/*
 * Keeps the news settings as one JSON file in the profile and makes complete settings out of what
 * that file holds. Reading and updating open the same file with the same parser, so stored values
 * pass the same checks on both ways.
 */
import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import type { NewsSettings } from '#shared/news/news.js';
import { isRecord, textOf } from '#shared/values/unknown-values.js';
import { requireProfileRoot } from '../../system/profiles/profile-root.js';

type Paths = { memoryPath: string };

const DEFAULT_HOUR = 7;

/** Missing and unreadable settings are the defaults. */
export async function readNewsSettings(resolvedPaths: Paths): Promise<NewsSettings> {
  return openSettingsFile(resolvedPaths)
    .read()
    .catch(() => parseSettings({}));
}

/** Changes only what is named, whatever else changes the settings at the same time. */
export function updateNewsSettings(
  resolvedPaths: Paths,
  changes: Partial<NewsSettings>,
): Promise<NewsSettings> {
  // The merge happens inside the update, on the settings it hands over, not on a copy that the
  // caller read earlier. A field named with the value undefined still replaces the stored one.
  return openSettingsFile(resolvedPaths).update((settings) => ({ ...settings, ...changes }));
}

/** A number within its limits; undefined for anything else. */
export function readTimePart(value: unknown, max: number): number | undefined {
  // Rounds down and then limits: with a maximum of 23, 7.9 becomes 7, 25 becomes 23 and -1 becomes
  // 0.
  return typeof value === 'number' ? Math.min(max, Math.max(0, Math.floor(value))) : undefined;
}

function openSettingsFile(resolvedPaths: Paths) {
  return createJsonFile<NewsSettings>({
    path: join(requireProfileRoot(resolvedPaths), 'news-settings.json'),
    parse: parseSettings,
    empty: () => parseSettings({}),
  });
}

function parseSettings(value: unknown): NewsSettings {
  // This throw sends `readNewsSettings` to its defaults. A record with bad fields does not throw,
  // but is repaired field by field.
  if (!isRecord(value)) throw new Error('Not news settings');
  return {
    version: 1,
    directive: textOf(value.directive),
    lastUpdated: textOf(value.lastUpdated) || null,
    dailyScanEnabled: value.dailyScanEnabled === true,
    dailyScanHour: readTimePart(value.dailyScanHour, 23) ?? DEFAULT_HOUR,
    dailyScanMinute: readTimePart(value.dailyScanMinute, 59) ?? 0,
    lastScheduledScanAt: textOf(value.lastScheduledScanAt) || null,
    ...(textOf(value.scheduleChangedAt) && { scheduleChangedAt: textOf(value.scheduleChangedAt) }),
  };
}
