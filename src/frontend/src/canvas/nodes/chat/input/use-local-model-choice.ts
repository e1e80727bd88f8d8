import { useState } from 'react';
import { attempt } from '#lib/server/use-attempts.js';
import { saveSettings, useSettings } from '#lib/settings/settings.js';
import { useLocalModelFiles } from '#lib/settings/use-local-model-files.js';

/** The model files on this computer, and the one that a node asks: its own, else the user's default. */
export function useLocalModelChoice(savedModel = '') {
  const files = useLocalModelFiles();
  const { data: settings } = useSettings();
  /** Null until the user has chosen, be it nothing. */
  const [chosen, setModel] = useState<string | null>(null);
  const [shownModel, setShownModel] = useState(savedModel);
  if (savedModel !== shownModel) {
    setShownModel(savedModel);
    setModel(null);
  }
  const model = chosen ?? (savedModel || settings?.localBaseModel || '');

  const saveAsDefault = () =>
    attempt('The model was not saved for new chats', () =>
      saveSettings({ lumora: { localBaseModel: model } }),
    );

  return { models: files ?? [], hasNone: !model && files?.length === 0, model, setModel, saveAsDefault };
}
