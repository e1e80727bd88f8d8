import type { SettingsAnswer, SettingsChange } from '#shared/application/settings.js';
import { sendJson } from '../server/api.js';
import { knownAnswer, reloadAnswers, setAnswer, useAnswer } from '../server/use-answer.js';

const PATH = '/api/settings';

export function useSettings() {
  return useAnswer<SettingsAnswer>(PATH);
}

/** What is shown of the settings now, without asking; null before the first answer. */
export function knownSettings(): SettingsAnswer | null {
  return knownAnswer<SettingsAnswer>(PATH);
}

/** Stores what is given and leaves the rest as it is. It shows at once, and is put back when the server refuses. */
export async function saveSettings(change: SettingsChange): Promise<void> {
  const before = knownSettings();
  // These five come back from the server in another form, and the text of a key never does. So only the others show at
  // once.
  const { apiKeys, models, paths, lumora, diagnosticsConsent, ...shown } = change;
  setAnswer<SettingsAnswer>(PATH, (settings) => settings && { ...settings, ...shown });
  try {
    await sendJson('POST', PATH, change);
  } catch (error) {
    setAnswer(PATH, () => before);
    throw error;
  } finally {
    await reloadAnswers(PATH);
  }
}
