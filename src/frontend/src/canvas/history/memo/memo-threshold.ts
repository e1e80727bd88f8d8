import type { CanvasNode } from '../../../../../shared/graph/graph-records.js';
import { type JsonRecord, ownValue } from '../../../../../shared/records.js';
import { getJson } from '../../../lib/api.js';
import { readStoredNumber, STORAGE_KEYS } from '../../../lib/storage.js';
import { DEFAULT_CONTEXT_THRESHOLD, getThresholdForModel } from './model-thresholds.js';

const MODEL_SETTINGS: Record<string, string> = {
  gptInput: 'openaiModel',
  claudeInput: 'anthropicModel',
  geminiInput: 'googleModel',
  grokInput: 'xaiModel',
};

/** From how many tokens on the conversation before an input node is condensed: as set by the user, else by the model. */
export async function findMemoThreshold({ type = '', data }: CanvasNode): Promise<number> {
  const override = readStoredNumber(STORAGE_KEYS.autoMemoThreshold);
  if (override) return override;
  if (type === 'localChatInput') return getThresholdForModel(data.model);
  try {
    const settings = await getJson<JsonRecord>('/api/settings');
    const field = ownValue(MODEL_SETTINGS, type);
    return getThresholdForModel(
      field ? settings[field] : settings.selectedModel || settings.preferredModel || settings.chatModel,
    );
  } catch {
    return DEFAULT_CONTEXT_THRESHOLD;
  }
}
