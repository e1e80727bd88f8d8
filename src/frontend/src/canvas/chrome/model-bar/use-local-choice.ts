import { useEffect, useRef } from 'react';
import { reloadAnswers, setAnswer } from '#lib/server/use-answer.js';
import { toastFailure } from '#lib/server/use-attempts.js';
import { saveSettings, useSettings } from '#lib/settings/settings.js';
import { useLocalModelFiles } from '#lib/settings/use-local-model-files.js';
import type { SettingsAnswer } from '#shared/application/settings.js';

const SETTINGS_PATH = '/api/settings';

/** The local model files, and the one that is asked unless a node names another. */
export function useLocalChoice() {
  const files = useLocalModelFiles() ?? [];
  const { data: settings } = useSettings();

  // Only settings that could be read can say that nothing was chosen.
  const missing = settings?.localBaseModel === '' ? files[0] : undefined;
  const hasChosen = useRef(false);
  useEffect(() => {
    // Once: what the server refuses it would refuse for ever.
    if (!missing || hasChosen.current) return;
    hasChosen.current = true;
    void choose(missing);
  }, [missing]);

  return { files, chosen: settings?.localBaseModel ?? '', choose };
}

/** Shown at once, and taken back when it could not be saved. */
async function choose(localBaseModel: string): Promise<void> {
  setAnswer<SettingsAnswer>(SETTINGS_PATH, (known) => known && { ...known, localBaseModel });
  try {
    await saveSettings({ lumora: { localBaseModel } });
  } catch (error) {
    console.error('[ModelSelectionBar] Error saving local model preference:', error);
    toastFailure(error, 'The model was not saved');
    await reloadAnswers(SETTINGS_PATH);
  }
}
