/*
 * Turns raw settings into the three values a purge runs with, putting defaults where a number is
 * missing or not finite.
 */
import type { PurgeSettings } from '../../../src/shared/dream-cycle.js';
import { DEFAULT_MAX_PER_RUN, DEFAULT_RETENTION_DAYS } from '../../memory/archived-purge.js';
import type { SettingsValues } from '../../settings/settings.js';

/** Deleting for good is off until the user has switched it on. */
export function readPurgeSettings(settings: SettingsValues): PurgeSettings {
  const { archivedPurgeEnabled, archivedPurgeRetentionDays, archivedPurgeMaxPerRun } = settings;
  return {
    enabled: archivedPurgeEnabled === true,
    retentionDays: finiteOr(archivedPurgeRetentionDays, DEFAULT_RETENTION_DAYS),
    maxPerRun: finiteOr(archivedPurgeMaxPerRun, DEFAULT_MAX_PER_RUN),
  };
}

function finiteOr(value: number | undefined, fallback: number): number {
  // Zero and negative numbers pass unchanged; undefined, NaN and the infinities give the fallback.
  return Number.isFinite(value) ? value! : fallback;
}
