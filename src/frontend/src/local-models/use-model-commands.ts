/*
 * Offers loading, unloading, deleting and preferring a local model. Loading is an errand of its
 * own; the others go through `attempt` with a name such as "unload", by which a screen can ask
 * whether that one is running. Unloading and deleting share `run`, while preferring takes its own
 * path because it can be undone.
 */
import { sendJson } from '#lib/server/api.js';
import type { Failure } from '#lib/server/explain-failure.js';
import { knownAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { offerUndo } from '#lib/window/offer-undo.js';
import { showToast } from '#lib/window/toast.js';
import { raise } from '#lib/window/window-events.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { ModelInfo } from '#shared/models/model-info.js';
import { changeModels } from '../providers/change-models.js';
import { CHANGED_BY_MODELS, reloadLocalModels } from './use-local-models.js';

export const UNLOADING = 'unload';

/** What can be done with a downloaded model. Each runs under its own name. */
export function useModelCommands() {
  const { attempt, isRunning } = useAttempts();

  // The order matters: if `send` rejects, neither the success toast nor the reload is reached, and
  // `attempt` deals with the failure.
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

  const tellLoaded = ({ filename }: { filename: string }) => showToast(`Loaded ${filename}`, 4000, 'success');
  const loading = useErrand<{ filename: string }, { filename: string }>('model-load', {
    path: '/api/local-models/load',
    failure: { otherwise: 'Failed to load model' },
    changes: CHANGED_BY_MODELS,
    onDone: tellLoaded,
    announce: tellLoaded,
  });

  const unload = () =>
    run(
      UNLOADING,
      'The model was not unloaded',
      () => sendJson('POST', '/api/local-models/unload'),
      'Model unloaded',
    );

  // Makes a delete command for one folder. Calling that command only raises the question; the
  // request is sent from `onConfirm`, so without a yes nothing is deleted.
  const removeFrom = (folder: string) => (filename: string) =>
    raise('kestrelbay:confirm', {
      message: `Delete ${filename}? This cannot be undone.`,
      onConfirm: () => {
        // Encoding keeps the name within one part of the path: a b#1.gguf becomes a%20b%231.gguf,
        // where a bare # would cut the path short.
        const path = `${folder}/${encodeURIComponent(filename)}`;
        void run(
          `delete ${filename}`,
          `${filename} was not deleted`,
          () => sendJson('DELETE', path),
          `Deleted ${filename}`,
        );
      },
    });

  const setPreferred = (modelId: string) => changeModels('/api/health/preferred-model', { modelId });
  const prefer = (filename: string) =>
    attempt(
      'Failed to set Lumora model',
      async () => {
        // Has to be read before the change, because afterwards the known answer may already hold
        // the new model.
        const before = knownAnswer<ModelInfo>('/api/model-info')?.selectedModels.preferred;
        await setPreferred(`local:${filename}`);
        const done = 'Set as Lumora model — runs on-device';
        // Without a known earlier model there is nothing to go back to, so a plain toast takes the
        // place of the undo.
        if (!before) return showToast(done, 8000, 'success');
        const undo = () => attempt('Lumora keeps the new model', () => setPreferred(before));
        offerUndo(done, undo, { type: 'success' });
      },
      `prefer ${filename}`,
    );

  return {
    // Loading counts only when no name is given. `isRunning('unload')` stays false while a model
    // loads, but `isRunning()` is true.
    isRunning: (what?: string) => (what === undefined && loading.isRunning) || isRunning(what),
    loading,
    load: (filename: string) => void loading.start({ filename }),
    unload,
    remove: removeFrom('/api/local-models'),
    removeUnfinished: removeFrom('/api/local-models/unfinished'),
    prefer,
  };
}
