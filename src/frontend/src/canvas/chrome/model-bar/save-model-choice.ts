import { toastFailure } from '#lib/server/use-attempts.js';
import { saveSettings } from '#lib/settings/settings.js';
import { raise } from '#lib/window/window-events.js';
import type { SettingsChange } from '#shared/application/settings.js';

type ModelChoice = Pick<SettingsChange, 'models' | 'selectedModel'>;

/** The selectors show the new model once the server has it, and all lists of models have read it again. */
export async function saveModelChoice(choice: ModelChoice): Promise<void> {
  try {
    await saveSettings(choice);
    raise('kestrelbay:refresh-model-info');
  } catch (error) {
    console.error('[ModelSelectionBar] Failed to save model settings:', error);
    toastFailure(error, 'The model was not saved');
  }
}
