import { errorMessage } from '../../../shared/unknown-values.js';
import { sendJson } from '../lib/api.js';
import { showToast } from '../lib/toast.js';
import { raise } from '../lib/window-events.js';

/** Sends one command about models. Every list of models then reads again, so a refused change never looks done. */
export async function changeModels(path: string, body: object): Promise<void> {
  try {
    await sendJson('POST', path, body);
  } catch (error) {
    showToast(errorMessage(error), 5000);
  }
  raise('kestrelbay:refresh-model-info');
}
