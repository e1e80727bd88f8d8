import type { ChatProvider } from '../../../../shared/graph/node-families.js';
import type { ModelInfo } from '../../../../shared/models/model-info.js';
import { CLOUD_PROVIDER_OF } from '../../canvas/nodes/kit/provider-needs.js';
import { useAnswer } from '../../lib/use-answer.js';
import { nameSpeaker } from '../name-speaker.js';

/** Tells which model answers where a provider is chosen. */
export function useModelNames(): (provider: ChatProvider) => string {
  const { data } = useAnswer<Partial<ModelInfo>>('/api/model-info');
  const models = data?.selectedModels;
  return (provider) => {
    if (provider === 'local') return nameSpeaker(provider, undefined);
    const model =
      provider === 'lumora' ? (models?.preferred ?? data?.model) : models?.[CLOUD_PROVIDER_OF[provider]];
    return nameSpeaker(provider, model);
  };
}
