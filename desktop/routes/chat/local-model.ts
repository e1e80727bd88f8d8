import { filterV1ToolNames } from '../../config/v1-execution-policy.js';
import { createDefaultSettings } from '../../settings/default-settings.js';
import type { ToolDefinition } from '../../utils/chat/tool-converters.js';
import type { ChatToolkit } from './chat-toolkit.js';

/** More tools than these would fill a small model's context. */
const MAX_LOCAL_TOOLS = 20;

/** An empty choice in the settings stands for the one that they begin with. */
const DEFAULT_LOCAL_TOOLS = createDefaultSettings('').localModelTools;

export function chooseLocalTools(
  { settingsManager }: ChatToolkit,
  tools: ToolDefinition[],
): ToolDefinition[] {
  const chosen = filterV1ToolNames(settingsManager.getSettings().localModelTools).slice(0, MAX_LOCAL_TOOLS);
  const allowed = new Set(chosen.length > 0 ? chosen : DEFAULT_LOCAL_TOOLS);
  return tools.filter(({ name }) => allowed.has(name));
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
    const wanted = model.toLowerCase();
    const models = await localInference.listModels();
    // Part of a file's name comes last: it may fit other files too.
    const found =
      models.find(({ filename }) => filename.toLowerCase() === wanted) ??
      models.find(({ name }) => name === model) ??
      models.find(({ filename }) => filename.toLowerCase().includes(wanted));
    if (found && !(loaded && modelName === found.filename)) await localInference.loadModel(found.filename);
  } catch {
    debugLog('[chat] local model not loaded');
  }
}
