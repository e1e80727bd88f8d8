/*
 * Gives a task's script two ways to a model: one on this machine, one through `writeMemo`. The
 * local way first makes sure that a model is loaded, loading one if none is, and then generates.
 * The other sends the prompt as a single user message. Both end in plain text or a thrown error,
 * whose message the runner hands on to the script.
 */
import type { DebugLog } from '#base/debug-log.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { Settings } from '../../../settings/settings.js';
import { findDownloadedModel } from '../../models/local-models/find-downloaded-model.js';
import type { LocalInference } from '../../models/local-models/local-inference-types.js';
import type { WriteMemo } from '../../models/memos/write-memo.js';
import { NoTextError } from '../../models/model-policy/no-text-error.js';
import type { AskModel } from './task-runner.js';

type Inference = Pick<LocalInference, 'getStatus' | 'listModels' | 'loadModel' | 'simpleGenerate'>;

type HelperOptions = {
  writeMemo: WriteMemo;
  localInference?: Inference;
  settingsManager: Pick<Settings, 'getSettings'>;
  debugLog: DebugLog;
};

const DEFAULT_MAX_TOKENS = 300;

/** The models that a task's script may ask. */
export function createTaskLLMHelpers({
  writeMemo,
  localInference,
  settingsManager,
  debugLog,
}: HelperOptions): { localLLM: AskModel; llm: AskModel } {
  async function localLLM(
    prompt: string,
    { maxTokens }: { maxTokens?: unknown },
    signal: AbortSignal,
  ): Promise<string> {
    if (!localInference) {
      throw new Error(
        'local inference is not available — download a local model in Tools → Local Models first',
      );
    }
    await ensureLoaded(localInference);
    // The script's options arrive unchecked. A missing value, 0 or a word turns into NaN or 0 here
    // and falls back to 300, while '50' counts as 50.
    const limit = Number(maxTokens) || DEFAULT_MAX_TOKENS;
    const text = await localInference.simpleGenerate(prompt, limit, undefined, { signal });
    if (text === null) {
      throw new Error('local model is not loaded — open Tools → Local Models and load a model first');
    }
    return text;
  }

  async function ensureLoaded(inference: Inference): Promise<void> {
    if ((await inference.getStatus()).loaded) return;
    const models = await inference.listModels();
    const wanted = settingsManager.getSettings().lumoraLocalBaseModel;
    // A configured model that is not among the downloaded ones does not stop the task: the first
    // of the list steps in, and only an empty list is an error.
    const model = (wanted && findDownloadedModel(models, wanted)) || models[0];
    if (!model) {
      throw new Error('no local model downloaded — download one in Tools → Local Models first');
    }
    debugLog('[scheduled-tasks] auto-loading local model for task');
    await inference.loadModel(model.filename);
    if (!(await inference.getStatus()).loaded) throw new Error('failed to load local model');
  }

  async function llm(
    prompt: string,
    { provider }: { provider?: unknown },
    signal: AbortSignal,
  ): Promise<string> {
    // The error for a truncated answer is thrown inside this block, so it too passes the catch and
    // reaches the script as "kestrelbay.llm failed: the answer was too long and broke off".
    try {
      const { memo, truncated } = await writeMemo({
        messages: [{ role: 'user', content: prompt }],
        targetGenus: provider ? String(provider) : null,
        skipKeystones: true,
        feature: 'scheduled-task',
        signal,
      });
      // Half a text would take the place of what the task has written before.
      if (truncated) throw new Error('the answer was too long and broke off');
      return memo;
    } catch (error) {
      const isEmpty = error instanceof NoTextError && error.reason === 'empty';
      throw new Error(
        isEmpty
          ? 'kestrelbay.llm: the model returned an empty response'
          : `kestrelbay.llm failed: ${errorMessage(error)}`,
      );
    }
  }

  return { localLLM, llm };
}
