/*
 * Saves a settings change and turns the outcome into a toast and a boolean, so callers need no
 * catch.
 */
import { attempt } from '#lib/server/use-attempts.js';
import { saveSettings } from '#lib/settings/settings.js';
import { showToast } from '#lib/window/toast.js';
import type { SettingsChange } from '#shared/application/settings.js';

/** Tells how it ended, and whether the change is stored. */
export function saveSetting(
  change: SettingsChange,
  { success, durationMs }: { success: string; durationMs?: number },
): Promise<boolean> {
  return attempt('Failed to save', async () => {
    await saveSettings(change);
    // Reached only once the save has resolved.
    showToast(success, durationMs, 'success');
  });
}
