import { useState } from 'react';
import { errorMessage } from '../../../shared/records.js';
import { sendJson } from '../lib/api.js';
import { raise } from '../lib/window-events.js';
import type { Notify } from './notify.js';
import type { LocalModels } from './use-local-models.js';

type Options = {
  refresh: () => Promise<void>;
  show: (change: LocalModels) => void;
  notify: Notify;
};

export const UNLOADING = 'unload';

/** What can be done with a downloaded model, one thing at a time. */
export function useModelCommands({ refresh, show, notify }: Options) {
  /** `UNLOADING`, or the file that is being loaded or deleted. */
  const [busy, setBusy] = useState<string | null>(null);

  async function run(what: string, send: () => Promise<unknown>, done: string) {
    setBusy(what);
    try {
      await send();
      notify('success', done);
      await refresh();
    } catch (error) {
      notify('error', errorMessage(error));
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
    const modelId = `local:${filename}`;
    try {
      await sendJson('POST', '/api/health/preferred-model', { modelId });
      show({ preferredModel: modelId });
      raise('kestrelbay:refresh-model-info');
      notify('success', 'Set as Lumora model — runs on-device');
    } catch (error) {
      notify('error', `Failed to set Lumora model: ${errorMessage(error)}`);
    }
  }

  return { busy, load, unload, remove, prefer };
}
