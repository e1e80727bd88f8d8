/*
 * Turns the stored settings into what the purge works by: nothing but the boolean `true` switches
 * deleting on, so a missing value or a text counts as off, while retention and cap go through
 * `finiteOr` with their defaults.
 */
import type { PurgeSettings } from '#shared/memory/dream-cycle.js';
import { DEFAULT_MAX_PER_RUN, DEFAULT_RETENTION_DAYS, finiteOr } from '../../../memory/archived-purge.js';
import type { SettingsValues } from '../../../settings/settings.js';

/** Deleting for good is off until the user has switched it on. */
export function readPurgeSettings(settings: SettingsValues): PurgeSettings {
  const { archivedPurgeEnabled, archivedPurgeRetentionDays, archivedPurgeMaxPerRun } = settings;
  return {
    enabled: archivedPurgeEnabled === true,
    retentionDays: finiteOr(archivedPurgeRetentionDays, DEFAULT_RETENTION_DAYS),
    maxPerRun: finiteOr(archivedPurgeMaxPerRun, DEFAULT_MAX_PER_RUN),
  };
}
