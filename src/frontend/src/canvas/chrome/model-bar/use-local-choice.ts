import { useCallback, useEffect, useRef, useState } from 'react';
import { errorMessage } from '../../../../../shared/records.js';
import { getJson, sendJson } from '../../../lib/api.js';
import { listLocalModels } from '../../../lib/list-local-models.js';
import type { ShowToast } from '../../../lib/toast.js';
import { useWindowEvent } from '../../../lib/window-events.js';

/** The local model files, and the one that is asked unless a node names another. */
export function useLocalChoice(showToast: ShowToast) {
  const [files, setFiles] = useState<string[]>([]);
  const [chosen, setChosen] = useState('');
  const lastLoad = useRef(0);

  const choose = useCallback(
    async (file: string, previous: string) => {
      setChosen(file);
      try {
        await sendJson('POST', '/api/settings', { lumora: { localBaseModel: file } });
      } catch (error) {
        console.error('[ModelSelectionBar] Error saving local model preference:', error);
        setChosen(previous);
        showToast(errorMessage(error), 5000);
      }
    },
    [showToast],
  );

  const load = useCallback(async () => {
    const thisLoad = ++lastLoad.current;
    const [list, settings] = await Promise.allSettled([
      listLocalModels(),
      getJson<{ localBaseModel?: string }>('/api/settings'),
    ]);
    if (thisLoad !== lastLoad.current) return;
    for (const answer of [list, settings]) {
      if (answer.status === 'rejected') {
        console.error('[ModelSelectionBar] Error fetching local model state:', answer.reason);
      }
    }
    const names =
      list.status === 'fulfilled' ? list.value.map(({ filename }) => filename).filter(Boolean) : null;
    if (names) setFiles(names);
    // Only settings that could be read can say that nothing was chosen.
    if (settings.status === 'rejected') return;
    const { localBaseModel = '' } = settings.value;
    setChosen(localBaseModel);
    if (names?.[0] && !localBaseModel) await choose(names[0], '');
  }, [choose]);
  useEffect(() => void load(), [load]);
  useWindowEvent('kestrelbay:refresh-model-info', load);

  return { files, chosen, choose: (file: string) => choose(file, chosen) };
}
