/*
 * Turns the stored settings into a full set of values for a distillation run: 30 days, 50 memories
 * and 10 clusters stand in where none are stored, and the last run is looked up for the given
 * profile.
 */
import type { DistillationSettings } from '#shared/memory/distillation.js';
import type { SettingsValues } from '../../../settings/settings.js';
import { lastScanOf } from '../../system/profiles/last-scan.js';

export const DEFAULT_MIN_MEMORIES = 50;
export const DEFAULT_MAX_CLUSTERS = 10;

/** A stored 0 or nothing means the default. */
export function readDistillationSettings(settings: SettingsValues, profileId: string): DistillationSettings {
  return {
    enabled: Boolean(settings.distillationEnabled),
    intervalDays: settings.distillationIntervalDays || 30,
    minMemories: settings.distillationMinMemories || DEFAULT_MIN_MEMORIES,
    maxClusters: settings.distillationMaxClusters || DEFAULT_MAX_CLUSTERS,
    lastRunAt: lastScanOf(profileId, settings.distillationLastRunAt, settings.distillationRuns),
  };
}
