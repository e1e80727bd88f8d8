import { saveSettings } from '#lib/settings.js';
import { showToast } from '#lib/toast.js';
import { attempt } from '#lib/use-attempts.js';
import type { SettingsChange } from '#shared/settings.js';

/** Tells how it ended, and whether the change is stored. */
export function saveSetting(
  change: SettingsChange,
  { success, durationMs }: { success: string; durationMs?: number },
): Promise<boolean> {
  return attempt('Failed to save', async () => {
    await saveSettings(change);
    showToast(success, durationMs, 'success');
  });
}
