import { filterV1ToolNames } from '../../config/v1-execution-policy.js';
import { selectLocalModelTools } from '../../utils/assistant/lumora-streaming/local-model-tools.js';
import type { ToolDefinition } from '../../utils/models/chat/tool-converters.js';
import { findDownloadedModel } from '../../utils/models/local-models/find-downloaded-model.js';
import type { ChatToolkit } from './chat-toolkit.js';

export const NO_LOCAL_MODEL =
  'No local model loaded. Go to Tools > Local Models to download and load a model.';

export function chooseLocalTools(
  { settingsManager }: ChatToolkit,
  tools: ToolDefinition[],
): ToolDefinition[] {
  return selectLocalModelTools(tools, filterV1ToolNames(settingsManager.getSettings().localModelTools));
}

/**
 * Loads the model that is asked for by its file or by the name that it is shown under. Where none fits or the loading
 * fails, the model that is loaded stays.
 */
export async function loadLocalModel(
  { localInference, debugLog }: ChatToolkit,
  model: string,
): Promise<void> {
  if (!localInference || !model) return;
  try {
    const { loaded, modelName } = await localInference.getStatus();
    if (loaded && modelName === model) return;
    const found = findDownloadedModel(await localInference.listModels(), model);
    if (found && !(loaded && modelName === found.filename)) await localInference.loadModel(found.filename);
  } catch {
    debugLog('[chat] local model not loaded');
  }
}
