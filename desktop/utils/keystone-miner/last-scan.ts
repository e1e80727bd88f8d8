import { type Clock, DAY_MS } from '../../../src/backend/base/clock/clock.js';
import type { SettingsValues } from '../../settings/settings.js';

/**
 * When this profile was last scanned. The settings belong to all profiles, and the time in them may be that of another,
 * whose scan has read none of this one's texts.
 */
export function readLastScan(settings: SettingsValues, profileId: string): string | null {
  const { keystoneMinerLastScanAt: latest, keystoneMinerScans: scans = {} } = settings;
  const isOfAnother = Object.entries(scans).some(([id, time]) => id !== profileId && time === latest);
  return (isOfAnother ? scans[profileId] : latest) ?? null;
}

/** In milliseconds. A time to come, left by a clock that was wrong, counts as none. */
export function toPastTime(time: string | null, clock: Clock): number | undefined {
  const timeMs = Date.parse(time ?? '');
  return timeMs <= clock.now() ? timeMs : undefined;
}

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

export function clampMaxProposals(value: number): number {
  return Math.min(20, Math.max(1, Math.trunc(value)));
}
