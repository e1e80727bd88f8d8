import { Router } from 'express';
import type { DownloadStreamEvent } from '../../../src/shared/models/local-models.js';
import { errorMessage } from '../../../src/shared/unknown-values.js';
import { validateMmprojUrl, validateModelUri } from '../../utils/models/local-models/model-uri-policy.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { startServerSentEvents } from '../../utils/system/http/streams.js';
import { type LocalModelRoutesContext, requireEngine } from './local-models-context.js';
import { findCuratedDownload } from './recommended-models.js';

/** Downloads a model, and what it sees through if there is such a file. Ends when the caller leaves. */
export function createDownloadRoute(context: LocalModelRoutesContext) {
  return Router().post('/local-models/download', async (req, res) => {
    const { modelUri, mmprojUri } = req.body ?? {};
    const model = validateModelUri(modelUri);
    const curated = model.ok && findCuratedDownload(model.value.uri);
    const projector = curated || !mmprojUri ? null : validateMmprojUrl(mmprojUri);
    for (const check of [model, projector]) {
      if (!check || check.ok) continue;
      const { message, code } = check.error;
      throw new Refusal(400, message, { code: code.toUpperCase() });
    }
    if (!model.ok) return;
    const engine = requireEngine(context);
    const projectorUrl = curated ? curated.mmprojUri : projector?.ok && projector.value;

    const stream = startServerSentEvents(res);
    const { signal } = stream;
    const send = (event: DownloadStreamEvent) => stream.write(event);
    try {
      const filename = await engine.downloadModel(
        model.value.uri,
        (progress) => send({ type: 'progress', phase: 'model', ...progress }),
        signal,
      );
      const vision = projectorUrl ? await downloadProjector(projectorUrl, filename) : false;
      if (!signal.aborted) send({ type: 'done', filename, vision });
    } catch (error) {
      context.debugLog('[local-models] model not downloaded');
      if (!isAbort(error)) send({ type: 'error', error: errorMessage(error) });
    }
    stream.end();

    /** Without it, the model is complete all the same: the text in pictures is read for it. */
    async function downloadProjector(url: string, filename: string): Promise<boolean> {
      send({ type: 'progress', phase: 'mmproj', percent: 0 });
      try {
        await engine.downloadMmproj(
          url,
          filename,
          (progress) => send({ type: 'progress', phase: 'mmproj', ...progress }),
          signal,
        );
        return true;
      } catch (error) {
        if (!isAbort(error)) send({ type: 'mmproj-error', error: errorMessage(error) });
        return false;
      }
    }
  });
}

function isAbort(error: unknown): boolean {
  return error instanceof Error && error.name === 'AbortError';
}
