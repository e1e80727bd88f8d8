import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { filterV1ToolNames } from '../../config/v1-execution-policy.js';
import { selectLocalModelTools } from '../../utils/assistant/lumora-streaming/local-model-tools.js';
import type { ToolDefinition } from '../../utils/models/chat/tool-converters.js';
import { toToolResult } from '../../utils/models/chat/tool-image.js';
import { findDownloadedModel } from '../../utils/models/local-models/find-downloaded-model.js';
import type { LocalText } from '../../utils/models/local-models/local-inference-types.js';
import { createGuardedExecutor } from '../../utils/models/tool-loop/guarded-executor.js';
import type { ChatToolkit } from './chat-toolkit.js';
import type { ExecuteRequestTool } from './local-services.js';
import { REPETITION } from './providers/request-tools.js';

export const NO_LOCAL_MODEL =
  'No local model loaded. Go to Tools > Local Models to download and load a model.';

export function chooseLocalTools(
  { settingsManager }: ChatToolkit,
  tools: ToolDefinition[],
): ToolDefinition[] {
  return selectLocalModelTools(tools, filterV1ToolNames(settingsManager.getSettings().localModelTools));
}

/** For the engine, which plays the whole turn itself: small models like to go in circles. */
export function guardTools(executeTool: ExecuteRequestTool): ExecuteRequestTool {
  const execute = createGuardedExecutor({
    runCall: async (call) => toToolResult(call, await executeTool(call.name, call.arguments)),
    ...REPETITION,
  });
  return async (name, args) => (await execute(name, args)).result;
}

/** The last event of an answer, which says where the end of it is missing. */
export function toDoneEvent({ text, isTruncated }: LocalText): ChatStreamEvent {
  return { type: 'done', ...(isTruncated && { result: { text, truncated: true } }) };
}

/**
 * Loads the model that is asked for by its file or by the name that it is shown under, and answers its file. Where none
 * fits, it is that of the model that is loaded; null where there is none. Rejects where the model cannot be loaded: another
 * one would answer in its name.
 */
export async function loadLocalModel(
  { localInference, debugLog }: ChatToolkit,
  model: string,
): Promise<string | null> {
  if (!localInference) return null;
  // An engine that cannot tell has no model to offer.
  const status = await localInference.getStatus().catch(() => debugLog('[chat] no status of local models'));
  const { loaded = false, modelName = null } = status ?? {};
  const found =
    model && modelName !== model ? findDownloadedModel(await localInference.listModels(), model) : undefined;
  if (!found) return loaded ? modelName : null;
  if (modelName === found.filename) return modelName;
  await localInference.loadModel(found.filename).catch((error) => {
    throw new Error(`${found.name || found.filename} could not be loaded. ${errorMessage(error)}`);
  });
  return found.filename;
}
