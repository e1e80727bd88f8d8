import type { ChatProvider } from '../../../../shared/graph/node-families.js';
import type { ModelInfo } from '../../../../shared/models/model-info.js';
import { PROVIDER_LOOK } from '../../canvas/nodes/kit/provider-look.js';
import { CLOUD_PROVIDER_OF } from '../../canvas/nodes/kit/provider-needs.js';
import { modelDisplayName, nameModel } from '../../lib/model-names.js';
import { useAnswer } from '../../lib/use-answer.js';

/** Tells which model answers where a provider is chosen, or the provider until that is known. */
export function useModelNames(): (provider: ChatProvider) => string {
  const { data } = useAnswer<Partial<ModelInfo>>('/api/model-info');
  return (provider) => {
    const { label } = PROVIDER_LOOK[provider];
    if (provider === 'local') return label;
    if (provider === 'lumora') {
      const model = data?.selectedModels?.preferred ?? data?.model;
      return model ? `${label} (${nameModel(model)})` : label;
    }
    const cloudProvider = CLOUD_PROVIDER_OF[provider];
    const model = data?.selectedModels?.[cloudProvider];
    return model ? modelDisplayName(model, cloudProvider) : label;
  };
}
