import { sendJson } from '../lib/api.js';
import { raise } from '../lib/window-events.js';

/** Sends one command about models. Every list of models then reads again, so a refused change never looks done. */
export async function changeModels(path: string, body: object): Promise<void> {
  try {
    await sendJson('POST', path, body);
  } finally {
    raise('kestrelbay:refresh-model-info');
  }
}
