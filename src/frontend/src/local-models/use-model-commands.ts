import { useState } from 'react';
import { errorMessage } from '../../../shared/unknown-values.js';
import { sendJson } from '../lib/api.js';
import { showToast } from '../lib/toast.js';
import { raise } from '../lib/window-events.js';
import { reloadLocalModels } from './use-local-models.js';

export const UNLOADING = 'unload';

/** What can be done with a downloaded model, one thing at a time. */
export function useModelCommands() {
  /** `UNLOADING`, or the file that is being loaded or deleted. */
  const [busy, setBusy] = useState<string | null>(null);

  async function run(what: string, send: () => Promise<unknown>, done: string) {
    setBusy(what);
    try {
      await send();
      showToast(done, 4000, 'success');
      await reloadLocalModels();
    } catch (error) {
      showToast(errorMessage(error), 4000, 'error');
    }
    setBusy(null);
  }

  const load = (filename: string) =>
    run(filename, () => sendJson('POST', '/api/local-models/load', { filename }), `Loaded ${filename}`);

  const unload = () => run(UNLOADING, () => sendJson('POST', '/api/local-models/unload'), 'Model unloaded');

  const remove = (filename: string) =>
    raise('kestrelbay:confirm', {
      message: `Delete ${filename}? This cannot be undone.`,
      onConfirm: () => {
        const path = `/api/local-models/${encodeURIComponent(filename)}`;
        void run(filename, () => sendJson('DELETE', path), `Deleted ${filename}`);
      },
    });

  async function prefer(filename: string) {
    try {
      await sendJson('POST', '/api/health/preferred-model', { modelId: `local:${filename}` });
      raise('kestrelbay:refresh-model-info');
      showToast('Set as Lumora model — runs on-device', 4000, 'success');
    } catch (error) {
      showToast(`Failed to set Lumora model: ${errorMessage(error)}`, 4000, 'error');
    }
  }

  return { busy, load, unload, remove, prefer };
}
