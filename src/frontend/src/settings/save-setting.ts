import type { SettingsChange } from '../../../shared/settings.js';
import { errorMessage } from '../../../shared/unknown-values.js';
import { saveSettings } from '../lib/settings.js';
import { showToast } from '../lib/toast.js';

/** Tells how it ended, and whether the change is stored. */
export async function saveSetting(
  change: SettingsChange,
  { success, durationMs }: { success: string; durationMs?: number },
): Promise<boolean> {
  try {
    await saveSettings(change);
    showToast(success, durationMs);
    return true;
  } catch (error) {
    showToast(`Failed to save: ${errorMessage(error)}`, 3500);
    return false;
  }
}
