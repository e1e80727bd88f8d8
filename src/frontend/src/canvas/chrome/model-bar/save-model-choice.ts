import { errorMessage } from '../../../../../shared/records.js';
import { sendJson } from '../../../lib/api.js';
import type { ShowToast } from '../../../lib/toast.js';
import { raise } from '../../../lib/window-events.js';

type ModelChoice = { models: Record<string, string> } | { selectedModel: string };

/** The selectors show the new model once the server has it, and all lists of models have read it again. */
export async function saveModelChoice(choice: ModelChoice, showToast: ShowToast): Promise<void> {
  try {
    await sendJson('POST', '/api/settings', choice);
    raise('kestrelbay:refresh-model-info');
  } catch (error) {
    console.error('[ModelSelectionBar] Failed to save model settings:', error);
    showToast(errorMessage(error), 5000);
  }
}
