import type { CanvasNode } from '../../../../../shared/graph/graph-records.js';
import { NODE_TYPE_PROVIDER } from '../../../../../shared/graph/node-families.js';
import { ownValue } from '../../../../../shared/records.js';
import type { SettingsAnswer } from '../../../../../shared/settings.js';
import { getJson } from '../../../lib/api.js';
import { readStoredNumber, STORAGE_KEYS } from '../../../lib/storage.js';
import { CLOUD_PROVIDER_OF } from '../../nodes/kit/provider-needs.js';
import { DEFAULT_CONTEXT_THRESHOLD, getThresholdForModel } from './model-thresholds.js';

/** From how many tokens on the conversation before an input node is condensed: as set by the user, else by the model. */
export async function findMemoThreshold({ type = '', data }: CanvasNode): Promise<number> {
  const override = readStoredNumber(STORAGE_KEYS.autoMemoThreshold);
  if (override) return override;
  if (type === 'localChatInput') return getThresholdForModel(data.model);
  try {
    const { selectedModel, models } = await getJson<SettingsAnswer>('/api/settings');
    const provider = ownValue(CLOUD_PROVIDER_OF, ownValue(NODE_TYPE_PROVIDER, type) ?? '');
    return getThresholdForModel(provider ? models?.[provider] : selectedModel);
  } catch {
    return DEFAULT_CONTEXT_THRESHOLD;
  }
}
