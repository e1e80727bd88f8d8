import type { Settings, SettingsValues } from '../../../settings/settings.js';
import { lastScanOf } from '../../system/profiles/last-scan.js';

/** When this profile's memories were last looked through. The time in the settings may be another profile's. */
export function readLastDreamRun(settings: SettingsValues, profileId: string): string | null {
  return lastScanOf(profileId, settings.lastDreamRunAt ?? null, settings.dreamRuns);
}

export function saveLastDreamRun(
  settingsManager: Pick<Settings, 'rememberSettings'>,
  profileId: string,
  time: string,
): Promise<void> {
  return settingsManager.rememberSettings(({ dreamRuns }) => ({
    lastDreamRunAt: time,
    dreamRuns: { ...dreamRuns, [profileId]: time },
  }));
}
