import { sendJson } from '#lib/server/api.js';
import { saveSettings } from '#lib/settings/settings.js';
import { raise } from '#lib/window/window-events.js';
import type { CloudProvider } from '#shared/models/catalog.js';

/** Sends one command about models. Every list of models then reads again, so a refused change never looks done. */
export function changeModels(path: string, body: object): Promise<void> {
  return thenReadAgain(() => sendJson('POST', path, body));
}

/** Which model answers where the user chooses a provider, and not one of its models. */
export function changeProviderModels(models: Partial<Record<CloudProvider, string>>): Promise<void> {
  return thenReadAgain(() => saveSettings({ models }));
}

async function thenReadAgain(change: () => Promise<unknown>): Promise<void> {
  try {
    await change();
  } finally {
    raise('kestrelbay:refresh-model-info');
  }
}
