import { sendJson } from '#lib/server/api.js';
import { saveSettings } from '#lib/settings/settings.js';
import { raise } from '#lib/window/window-events.js';
import type { CloudProvider } from '#shared/models/catalog.js';

/** Sends one command about models. Every list of models then reads again, so a refused change never looks done. */
export function changeModels<Answer>(path: string, body: object): Promise<Answer> {
  return thenReadAgain(() => sendJson<Answer>('POST', path, body));
}

/** Which model answers where the user chooses a provider, and not one of its models. */
export function changeProviderModels(models: Partial<Record<CloudProvider, string>>): Promise<void> {
  return thenReadAgain(() => saveSettings({ models }));
}

async function thenReadAgain<Answer>(change: () => Promise<Answer>): Promise<Answer> {
  try {
    return await change();
  } finally {
    raise('kestrelbay:refresh-model-info');
  }
}
