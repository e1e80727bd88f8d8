/*
 * Lets the client list, load, unload and delete local models, clear away unfinished downloads and
 * read the engine's status. Handlers that need the engine fetch it through requireEngine at each
 * request, while the recommended list is served without one. Loading is the one long job: it runs
 * as an errand that reports the file name and can be aborted.
 */
import { totalmem } from 'node:os';
import { type Request, Router } from 'express';
import type {
  LocalModelList,
  LocalModelStatus,
  RecommendedModelList,
  UnfinishedDownloadList,
} from '#shared/models/local-models.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { ErrandRun } from '../../utils/jobs/errands/errands.js';
import { mayHaveGraphicsCard } from '../../utils/models/local-models/engine/graphics-card.js';
import { LocalModelLoadError } from '../../utils/models/local-models/engine/load-error.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { type LocalModelRoutesContext, requireEngine } from './local-models-context.js';
import { RECOMMENDED_MODELS } from './recommended-models.js';

export function createModelRoutes(context: LocalModelRoutesContext) {
  const { settingsManager, debugLog, errands } = context;
  const router = Router();

  router.get('/local-models/list', async (_req, res) => {
    res.json({ models: await requireEngine(context).listModels() } satisfies LocalModelList);
  });

  router.get('/local-models/status', async (_req, res) => {
    const engine = requireEngine(context);
    // What a graphics card can do is only known once the engine has started. Without it, the status says that nothing runs.
    if (mayHaveGraphicsCard())
      await engine.init().catch(() => debugLog('[local-models] the engine did not start'));
    const { loadLocalModelOnStartup } = settingsManager.getSettings();
    // The comparison with true turns a setting that was never saved into false. Memory is the
    // machine's total, not what is free, in units of 1024 squared bytes: 16 GiB gives 16384.
    res.json({
      ...(await engine.getStatus()),
      loadLocalModelOnStartup: loadLocalModelOnStartup === true,
      memoryMB: Math.round(totalmem() / 1024 ** 2),
    } satisfies LocalModelStatus & { initialized: boolean });
  });

  router.get('/local-models/recommended', (_req, res) => {
    res.json({ models: [...RECOMMENDED_MODELS] } satisfies RecommendedModelList);
  });

  // Input errors are thrown before the abort listener exists, so they need no cleanup. An abort
  // does not interrupt loadModel directly: it asks the engine to unload.
  const load = async ({ body }: Request, { signal, report }: ErrandRun) => {
    const filename: unknown = body?.filename;
    if (typeof filename !== 'string' || !filename) throw new Refusal(400, 'filename is required');
    const engine = requireEngine(context);
    report({ filename });
    // From a slow disk, large models take minutes.
    const stop = () =>
      engine.unloadModel({ isUrgent: true }).catch(() => debugLog('[local-models] not unloaded'));
    // Nobody awaits what the listener returns, hence the catch inside stop: a failed unload would
    // otherwise surface as an unhandled rejection.
    signal.addEventListener('abort', stop);
    try {
      // The user is looking at this very model: an answer of the one before does not hold it up.
      return { success: true, ...(await engine.loadModel(filename, { isUrgent: true })) };
    } catch (error) {
      debugLog('[local-models] model not loaded');
      // An error of another class counts as a supported architecture and has no native reason, so
      // it ends as a plain 500.
      const { nativeReason = null, unsupportedArchitecture } =
        error instanceof LocalModelLoadError ? error : { unsupportedArchitecture: false };
      // Only the 422 carries the code, by which a client can tell an unsupported model from a load
      // that failed for another reason.
      throw new Refusal(unsupportedArchitecture ? 422 : 500, errorMessage(error), {
        ...(unsupportedArchitecture && { code: 'MODEL_ARCHITECTURE_UNSUPPORTED' }),
        nativeReason,
      });
    } finally {
      // Runs after success too. If the listener stayed, a later abort of the same signal would
      // unload the model that was just loaded.
      signal.removeEventListener('abort', stop);
    }
  };
  // The second may be another model, which takes the place of the first.
  router.post('/local-models/load', errands.route('model-load', load, { refusesSecond: true }));

  router.post('/local-models/unload', async (_req, res) => {
    await requireEngine(context).unloadModel({ isUrgent: true });
    res.json({ success: true });
  });

  router.get('/local-models/unfinished', async (_req, res) => {
    const downloads = await requireEngine(context).listUnfinished();
    res.json({ downloads } satisfies UnfinishedDownloadList);
  });

  router.delete('/local-models/unfinished/:filename', async (req, res) => {
    await requireEngine(context).removeUnfinished(req.params.filename);
    res.json({ success: true });
  });

  router.delete('/local-models/:filename', async (req, res) => {
    const { filename } = req.params;
    // The route takes any single path segment, so a DELETE of /local-models/unfinished without a
    // name arrives here and is refused for its missing ending. Case does not matter: MODEL.GGUF
    // passes.
    if (!/\.gguf$/i.test(filename)) throw new Refusal(400, 'Invalid filename');
    await requireEngine(context).deleteModel(filename);
    res.json({ success: true });
  });

  return router;
}
