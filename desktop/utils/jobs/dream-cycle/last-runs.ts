import type { Settings, SettingsValues } from '../../../settings/settings.js';
import { lastScanOf } from '../../system/profiles/last-scan.js';

/** When this profile's memories were last looked through. The time in the settings may be another profile's. */
export function readLastDreamRun(settings: SettingsValues, profileId: string): string | null {
  return lastScanOf(profileId, settings.lastDreamRunAt ?? null, settings.dreamRuns);
}

export async function saveLastDreamRun(
  settingsManager: Pick<Settings, 'changeSettings'>,
  profileId: string,
  time: string,
): Promise<void> {
  await settingsManager.changeSettings(({ dreamRuns }) => ({
    lastDreamRunAt: time,
    dreamRuns: { ...dreamRuns, [profileId]: time },
  }));
}
