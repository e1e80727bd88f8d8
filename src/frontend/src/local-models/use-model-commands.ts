import { sendJson } from '../lib/api.js';
import type { Failure } from '../lib/explain-failure.js';
import { showToast } from '../lib/toast.js';
import { useAttempts } from '../lib/use-attempts.js';
import { raise } from '../lib/window-events.js';
import { reloadLocalModels } from './use-local-models.js';

export const UNLOADING = 'unload';

/** What can be done with a downloaded model. Each runs under the name of its file, or as `UNLOADING`. */
export function useModelCommands() {
  const { attempt, isRunning } = useAttempts();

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
      filename,
      { otherwise: 'Failed to load model' },
      () => sendJson('POST', '/api/local-models/load', { filename }),
      `Loaded ${filename}`,
    );

  const unload = () =>
    run(
      UNLOADING,
      'The model was not unloaded',
      () => sendJson('POST', '/api/local-models/unload'),
      'Model unloaded',
    );

  const remove = (filename: string) =>
    raise('kestrelbay:confirm', {
      message: `Delete ${filename}? This cannot be undone.`,
      onConfirm: () => {
        const path = `/api/local-models/${encodeURIComponent(filename)}`;
        void run(
          filename,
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

  return { isRunning, load, unload, remove, prefer };
}
