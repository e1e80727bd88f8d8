import { useRef } from 'react';
import { getJson, sendJson } from '../lib/api.js';
import type { Failure } from '../lib/explain-failure.js';
import { showToast } from '../lib/toast.js';
import { useAttempts } from '../lib/use-attempts.js';
import { raise } from '../lib/window-events.js';
import { reloadLocalModels } from './use-local-models.js';

export const UNLOADING = 'unload';

/** What can be done with a downloaded model. Each runs under its own name. */
export function useModelCommands() {
  const { attempt, isRunning } = useAttempts();
  const loading = useRef<AbortController | null>(null);

  const run = (what: string, failure: Failure, send: () => Promise<unknown>, done: string) =>
    attempt(
      failure,
      async () => {
        await send();
        showToast(done, 4000, 'success');
        await reloadLocalModels();
      },
      what,
    );

  const load = (filename: string) =>
    run(
      `load ${filename}`,
      { otherwise: 'Failed to load model' },
      () => {
        loading.current = new AbortController();
        return getJson('/api/local-models/load', {
          method: 'POST',
          headers: { 'Content-Type': 'application/json' },
          body: JSON.stringify({ filename }),
          signal: loading.current.signal,
        });
      },
      `Loaded ${filename}`,
    );

  /** From a slow disk, large models take minutes. */
  const stopLoading = () => {
    loading.current?.abort();
    return attempt(
      'The loading was not stopped',
      () => sendJson('POST', '/api/local-models/unload').finally(reloadLocalModels),
      UNLOADING,
    );
  };

  const unload = () =>
    run(
      UNLOADING,
      'The model was not unloaded',
      () => sendJson('POST', '/api/local-models/unload'),
      'Model unloaded',
    );

  const removeFrom = (folder: string) => (filename: string) =>
    raise('kestrelbay:confirm', {
      message: `Delete ${filename}? This cannot be undone.`,
      onConfirm: () => {
        const path = `${folder}/${encodeURIComponent(filename)}`;
        void run(
          `delete ${filename}`,
          `${filename} was not deleted`,
          () => sendJson('DELETE', path),
          `Deleted ${filename}`,
        );
      },
    });

  const prefer = (filename: string) =>
    attempt(
      'Failed to set Lumora model',
      async () => {
        await sendJson('POST', '/api/health/preferred-model', { modelId: `local:${filename}` });
        raise('kestrelbay:refresh-model-info');
        showToast('Set as Lumora model — runs on-device', 4000, 'success');
      },
      `prefer ${filename}`,
    );

  return {
    isRunning,
    load,
    stopLoading,
    unload,
    remove: removeFrom('/api/local-models'),
    removeUnfinished: removeFrom('/api/local-models/unfinished'),
    prefer,
  };
}
