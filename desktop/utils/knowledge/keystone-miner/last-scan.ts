/*
 * Reads from the settings when a profile was last scanned and which limits apply, and decides from
 * both whether a scan is due.
 */
import type { Clock } from '#base/clock/clock.js';
import { DAY_MS } from '#shared/values/durations.js';
import { toPastTime } from '#shared/values/recorded-times.js';
import type { SettingsValues } from '../../../settings/settings.js';
import { lastScanOf } from '../../system/profiles/last-scan.js';

export function readLastScan(settings: SettingsValues, profileId: string): string | null {
  return lastScanOf(profileId, settings.keystoneMinerLastScanAt, settings.keystoneMinerScans);
}

/**
 * With 14 days, a scan 13 days ago is not due again, one exactly 14 days ago is. No usable past
 * time means due at once.
 */
export function isScanDue(settings: SettingsValues, profileId: string, clock: Clock): boolean {
  const lastScanMs = toPastTime(readLastScan(settings, profileId), clock);
  const { intervalDays } = readMinerLimits(settings);
  return lastScanMs === undefined || clock.now() - lastScanMs >= intervalDays * DAY_MS;
}

/** A stored 0 or nothing means the default. */
export function readMinerLimits(settings: SettingsValues) {
  return {
    intervalDays: settings.keystoneMinerIntervalDays || 14,
    maxProposals: settings.keystoneMinerMaxProposals || 5,
  };
}

/**
 * Fractions are cut off first: 7.9 gives 7, 0.5 gives 1.
 */
export function clampMaxProposals(value: number): number {
  return Math.min(20, Math.max(1, Math.trunc(value)));
}
