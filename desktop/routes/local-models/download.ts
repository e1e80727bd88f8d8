/*
 * Checks the addresses of a model and its projector, then runs the download as a `model-download`
 * errand that streams its progress. Bad input and a missing engine are refused before the stream
 * begins, so they get an HTTP status; later failures are left to the errand. The model comes
 * first, since the projector is stored by its filename.
 */
import { Router } from 'express';
import type { DownloadStreamEvent } from '#shared/models/local-models.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { ErrandRun } from '../../utils/jobs/errands/errands.js';
import { validateMmprojUrl, validateModelUri } from '../../utils/models/local-models/model-uri-policy.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { type LocalModelRoutesContext, requireEngine } from './local-models-context.js';
import { findCuratedDownload } from './recommended-models.js';

/** Downloads a model, and what it sees through if there is such a file. */
export function createDownloadRoute(context: LocalModelRoutesContext) {
  return Router().post('/local-models/download', async (req, res) => {
    const { modelUri, mmprojUri } = req.body ?? {};
    const model = validateModelUri(modelUri);
    const curated = model.ok && findCuratedDownload(model.value.uri);
    // For a curated model, the projector in the request is not even checked: the one from the list
    // is used.
    const projector = curated || !mmprojUri ? null : validateMmprojUrl(mmprojUri);
    for (const check of [model, projector]) {
      if (!check || check.ok) continue;
      const { message, code } = check.error;
      throw new Refusal(400, message, { code: code.toUpperCase() });
    }
    // The loop has thrown by now if the model was refused; this tells the compiler so.
    if (!model.ok) return;
    const { uri } = model.value;
    const engine = requireEngine(context);
    // Null, undefined and false all mean that there is no projector, and end as `vision: false`.
    const projectorUrl = curated ? curated.mmprojUri : projector?.ok && projector.value;
    await context.errands.stream(req, res, { errand: 'model-download', work: download, about: { uri } });

    async function download({ signal, report }: ErrandRun<DownloadStreamEvent>) {
      const reportModel = (progress: object) => report({ type: 'progress', phase: 'model', ...progress });
      try {
        const filename = await engine.downloadModel(uri, reportModel, signal);
        return { filename, vision: projectorUrl ? await downloadProjector(projectorUrl, filename) : false };
      } catch (error) {
        context.debugLog('[local-models] model not downloaded');
        throw error;
      }

      /** Without it, the model is complete all the same: the text in pictures is read for it. */
      async function downloadProjector(url: string, filename: string): Promise<boolean> {
        const reportProjector = (progress: object) =>
          report({ type: 'progress', phase: 'mmproj', ...progress });
        // Tells of the new phase before the first bytes of the projector arrive.
        reportProjector({ percent: 0 });
        try {
          await engine.downloadMmproj(url, filename, reportProjector, signal);
          return true;
        } catch (error) {
          // After a stop there is no error to tell. Nothing is thrown in either case, so the model
          // is kept as a result.
          if (!signal.aborted) report({ type: 'mmproj-error', error: errorMessage(error) });
          return false;
        }
      }
    }
  });
}
