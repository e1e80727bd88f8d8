import { getJson } from '#lib/server/api.js';
import { readStoredNumber, STORAGE_KEYS } from '#lib/window/storage.js';
import type { SettingsAnswer } from '#shared/application/settings.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { NODE_TYPE_PROVIDER } from '#shared/graph/node-families.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { CLOUD_PROVIDER_OF } from '../../nodes/kit/provider-needs.js';
import { DEFAULT_CONTEXT_THRESHOLD, getThresholdForModel } from './model-thresholds.js';

type MemoPlan = {
  /** From how many tokens on the conversation is condensed: as set by the user, else by the model. */
  threshold: number;
  /** Who talks to a model on this machine does not expect a provider to read along. */
  staysHere: boolean;
};

/** How the conversation before an input node is condensed. */
export async function planMemo({ type = '', data }: CanvasNode): Promise<MemoPlan> {
  const override = readStoredNumber(STORAGE_KEYS.autoMemoThreshold);
  if (type === 'localChatInput') {
    return { threshold: override || getThresholdForModel(data.model), staysHere: true };
  }
  try {
    const { selectedModel, models } = await getJson<SettingsAnswer>('/api/settings');
    const provider = ownValue(CLOUD_PROVIDER_OF, ownValue(NODE_TYPE_PROVIDER, type) ?? '');
    const model = provider ? models?.[provider] : selectedModel;
    return {
      threshold: override || getThresholdForModel(model),
      staysHere: model?.startsWith('local:') ?? false,
    };
  } catch {
    return { threshold: override || DEFAULT_CONTEXT_THRESHOLD, staysHere: false };
  }
}
