/*
 * Has a model on this machine write a text, and answers null where none was written, so that the
 * caller can turn elsewhere. A routed id leads either to whichever model is loaded or to a named
 * one, which is loaded first if necessary. Both ways pass through `attempt`, which queues the
 * work, turns failures into null and records the outcome. The `Run` object carries the engine's
 * status from the generating step to the failure report and the records, so it has to be renewed
 * after a load.
 */
import { systemClock } from '#base/clock/clock.js';
import { createWorkQueue } from '#base/files/work-queue.js';
import { localModelFilename } from '../model-id/model-id.js';
import type { SKIP_REASONS } from '../model-policy/skip-reasons.js';
import { OUTCOME, routingLog } from '../routing-log/routing-log.js';
import { findDownloadedModel } from './find-downloaded-model.js';
import { classifyLocalFailure } from './local-failure.js';
import type { LocalGeneration, LocalRequest } from './local-generation-types.js';
import type { LocalInferenceStatus, LocalText } from './local-inference-types.js';

const DEFAULT_TOKENS = 1024;
/**
 * In a routed id this means whichever model is loaded, as an empty name does.
 */
const ANY_MODEL = '*';

type Engine = NonNullable<LocalRequest['localInference']>;
type Skip = { reason: keyof typeof SKIP_REASONS | 'LOCAL_MODEL_NOT_FOUND' | 'LOCAL_MODEL_LOAD_FAILED' };

/** From the choice of the model to its last word: a second caller would else load another one in between. */
const queue = createWorkQueue();

export const tryLocalGenerate: LocalGeneration['tryLocalGenerate'] = async (request) => {
  const { localInference: engine, settings, force = false, feature } = request;
  if (!engine) return null;
  // A setting that is missing counts as a no. This refusal is logged, whereas a missing engine
  // leaves no entry.
  if (!force && settings.useLocalProcessing !== true) {
    void routingLog.record({ feature, outcome: OUTCOME.NOT_REQUESTED });
    return null;
  }
  return attempt(request, async (run) => {
    // Read inside the queue, so it shows what the job before has loaded.
    run.status = await engine.getStatus();
    return run.status.loaded ? write(engine, request) : { reason: 'NO_LOCAL_MODEL_LOADED' };
  });
};

export const generateWithLocalModel: LocalGeneration['generateWithLocalModel'] = async (request) => {
  const { localInference: engine, filename } = request;
  if (!engine || !filename) return null;
  return attempt(request, async (run) => {
    const found = await ensureLoaded(engine, filename, run);
    // A string is the file to write with, anything else the reason for skipping. The name goes
    // along so that the engine can bring the model back if another caller has replaced it.
    return typeof found === 'string' ? write(engine, request, found) : found;
  });
};

export const tryRoutedLocal: LocalGeneration['tryRoutedLocal'] = async ({ routed, ...request }) => {
  const filename = localModelFilename(routed);
  if (filename === null) return null;
  // `force` passes over the user's setting, which is not consulted for a named model either.
  return filename === '' || filename === ANY_MODEL
    ? tryLocalGenerate({ ...request, force: true })
    : generateWithLocalModel({ ...request, filename });
};

/** So that the usage screen shows what ran on this machine, though it cost nothing. */
export async function recordLocalRun({
  usageLog,
  feature,
  model,
  route = null,
  debugLog,
}: Pick<LocalRequest, 'usageLog' | 'feature' | 'debugLog'> & {
  model?: string | null;
  route?: string | null;
}): Promise<boolean> {
  if (!usageLog || !feature) return false;
  try {
    // The engine reports no counts that could be trusted.
    const usage = { inputTokens: 0, outputTokens: 0, cacheReadTokens: 0, cacheCreationTokens: 0 };
    // Without the `await`, a rejection would slip past the `catch` and reach the caller, who would
    // lose a finished text over a record.
    return await usageLog.recordUsage({ provider: 'local', model: model || 'local', route, feature, usage });
  } catch {
    debugLog('[local-first] usage not recorded');
    return false;
  }
}

/** Without a file name, whichever model is loaded writes. */
async function write(engine: Engine, request: LocalRequest, filename?: string): Promise<LocalText | null> {
  const { schema, systemPrompt, userMessage, maxTokens = DEFAULT_TOKENS, debugLog, tag = 'local' } = request;
  const { signal, onText } = request;
  if (!schema) return engine.generateText(joinPrompt(request), maxTokens, filename, { signal, onText });
  // Here the system prompt travels on its own, while plain texts get it joined to the message.
  // `onText` is not passed on, so JSON arrives only as a whole.
  const json = await engine.generateJson(userMessage, { schema, systemPrompt, maxTokens, filename, signal });
  if (json.grammarError) debugLog(`[${tag}] the form of the answer could not be enforced`);
  return json.text === null ? null : { text: json.text, isTruncated: json.isTruncated };
}

/** The engine's status as it was read last. */
type Run = { status?: LocalInferenceStatus };

/** Records what became of it, and answers null for everything but a text. */
function attempt(
  request: LocalRequest,
  generate: (run: Run) => Promise<LocalText | Skip | null>,
): Promise<LocalText | null> {
  const { feature, usageLog, debugLog, signal } = request;
  return queue.run('local', async () => {
    // Not even a model is loaded for who has left meanwhile.
    if (signal?.aborted) return null;
    const startMs = systemClock.now();
    const run: Run = {};
    // Covers the status, the loading and the writing alike. If reading the status is what failed,
    // `run.status` is still unset and the report has no context size.
    const outcome = await generate(run).catch((error) =>
      classifyLocalFailure(error, joinPrompt(request), run.status),
    );
    // Even a finished text is dropped for a caller who has left, and nothing is recorded.
    if (signal?.aborted) return null;
    const durationMs = systemClock.now() - startMs;
    if (outcome && 'text' in outcome && outcome.text.trim()) {
      const model = run.status?.modelName;
      await recordLocalRun({ usageLog, feature, model, debugLog });
      void routingLog.record({ feature, outcome: OUTCOME.LOCAL, model, durationMs });
      return { text: outcome.text.trim(), isTruncated: outcome.isTruncated };
    }
    // Null and a text of mere blanks both end as EMPTY_OUTPUT. A classified failure also brings
    // its detail and sizes into the log entry.
    const skip = outcome && 'reason' in outcome ? outcome : { reason: 'EMPTY_OUTPUT' };
    void routingLog.record({ feature, outcome: OUTCOME.CLOUD_FALLBACK, durationMs, ...skip });
    return null;
  });
}

/** Answers the file of the model. */
async function ensureLoaded(engine: Engine, filename: string, run: Run): Promise<Skip | string> {
  run.status = await engine.getStatus();
  const { loaded, modelName } = run.status;
  // An exact match spares the listing of the files.
  if (loaded && modelName === filename) return filename;
  const model = findDownloadedModel(await engine.listModels(), filename);
  if (!model) return { reason: 'LOCAL_MODEL_NOT_FOUND' };
  // A shorter name of the same model is no reason to read gigabytes again.
  if (loaded && modelName === model.filename) return model.filename;
  await engine.loadModel(model.filename);
  // Read again, since the records take the model's name from here and would else name the one
  // before.
  run.status = await engine.getStatus();
  return run.status.loaded ? model.filename : { reason: 'LOCAL_MODEL_LOAD_FAILED' };
}

function joinPrompt({ systemPrompt, userMessage }: LocalRequest): string {
  return systemPrompt ? `${systemPrompt}\n\n${userMessage}` : userMessage;
}
