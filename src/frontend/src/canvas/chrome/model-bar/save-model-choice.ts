import type { SettingsChange } from '../../../../../shared/settings.js';
import { errorMessage } from '../../../../../shared/unknown-values.js';
import { saveSettings } from '../../../lib/settings.js';
import { showToast } from '../../../lib/toast.js';
import { raise } from '../../../lib/window-events.js';

type ModelChoice = Pick<SettingsChange, 'models' | 'selectedModel'>;

/** The selectors show the new model once the server has it, and all lists of models have read it again. */
export async function saveModelChoice(choice: ModelChoice): Promise<void> {
  try {
    await saveSettings(choice);
    raise('kestrelbay:refresh-model-info');
  } catch (error) {
    console.error('[ModelSelectionBar] Failed to save model settings:', error);
    showToast(errorMessage(error), 5000);
  }
}
