import { describeModelEnd, modelDisplayName } from '#lib/words/model-names.js';
import type { CloudProvider } from '#shared/models/catalog.js';
import type { ModelInfo } from '#shared/models/model-info.js';

/** The models of a provider, as a choice offers them. */
export function listModels({ availableModels }: ModelInfo, provider: CloudProvider) {
  return (availableModels[provider] ?? []).map((id) => ({
    value: id,
    label: modelDisplayName(id, provider),
    detail: describeModelEnd(id),
  }));
}
