import type { SettingsAnswer, SettingsChange } from '#shared/application/settings.js';
import { sendJson } from '../server/api.js';
import { knownShownAnswer, saveShown, useShownAnswer } from '../server/save-shown.js';

const PATH = '/api/settings';

export function useSettings() {
  return useShownAnswer<SettingsAnswer>(PATH);
}

/** What is shown of the settings now, without asking; null before the first answer. */
export function knownSettings(): SettingsAnswer | null {
  return knownShownAnswer<SettingsAnswer>(PATH);
}

/** Stores what is given and leaves the rest as it is. It shows at once, and is put back when the server refuses. */
export function saveSettings(change: SettingsChange): Promise<void> {
  // These four come back from the server in another form, and the text of a key never does. So only the others show at
  // once.
  const { apiKeys, models, paths, diagnosticsConsent, lumora, ...shown } = change;
  return saveShown<SettingsAnswer>(PATH, { ...shown, ...lumora }, () => sendJson('POST', PATH, change));
}
