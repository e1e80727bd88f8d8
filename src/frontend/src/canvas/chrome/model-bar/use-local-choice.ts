import { useEffect, useRef } from 'react';
import { attempt } from '#lib/server/use-attempts.js';
import { saveSettings, useSettings } from '#lib/settings/settings.js';
import { useLocalModelFiles } from '#lib/settings/use-local-model-files.js';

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

function choose(localBaseModel: string): Promise<boolean> {
  return attempt('The model was not saved', () => saveSettings({ lumora: { localBaseModel } }));
}
