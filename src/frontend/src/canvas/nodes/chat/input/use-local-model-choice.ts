import { useState } from 'react';
import { errorMessage } from '../../../../../../shared/unknown-values.js';
import { saveSettings, useSettings } from '../../../../lib/settings.js';
import { showToast } from '../../../../lib/toast.js';
import { useLocalModelFiles } from '../../../../lib/use-local-model-files.js';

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

  async function saveAsDefault(): Promise<void> {
    await saveSettings({ lumora: { localBaseModel: model } }).catch((error) => {
      showToast(`The model was not saved for new chats: ${errorMessage(error)}`, 5000);
    });
  }

  return { models: files ?? [], hasNone: !model && files?.length === 0, model, setModel, saveAsDefault };
}
