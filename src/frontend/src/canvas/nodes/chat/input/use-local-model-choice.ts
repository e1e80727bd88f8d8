import { useEffect, useState } from 'react';
import { getJson, sendJson } from '../../../../lib/api.js';
import { listLocalModels } from '../../../../lib/list-local-models.js';

/** The model files on this computer, and the one that a node asks: its own, else the user's default. */
export function useLocalModelChoice(savedModel = '') {
  const [models, setModels] = useState<string[]>([]);
  const [model, setModel] = useState(savedModel);
  const [shownModel, setShownModel] = useState(savedModel);
  if (savedModel !== shownModel) {
    setShownModel(savedModel);
    setModel(savedModel);
  }

  useEffect(() => {
    // Without a list there is nothing to choose from, and without a default nothing is chosen; neither needs a notice.
    listLocalModels().then(
      (models) => setModels(models.map(({ filename }) => filename)),
      () => {},
    );
    getJson<{ localBaseModel?: string }>('/api/settings').then(
      // The user may have been faster.
      ({ localBaseModel = '' }) => setModel((chosen) => chosen || localBaseModel),
      () => {},
    );
  }, []);

  async function saveAsDefault(): Promise<void> {
    await sendJson('POST', '/api/settings', { lumora: { localBaseModel: model } }).catch(() => {});
  }

  return { models, model, setModel, saveAsDefault };
}
