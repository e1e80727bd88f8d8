import { saveSettings } from '#lib/settings.js';
import { toastFailure } from '#lib/use-attempts.js';
import { raise } from '#lib/window-events.js';
import type { SettingsChange } from '#shared/settings.js';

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
