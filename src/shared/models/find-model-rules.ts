import { findCloudProvider, PROVIDERS } from './catalog.js';
import type { ModelRules } from './providers/model-rules.js';
import type { Dialect } from './providers/provider.js';

export type ModelId = string | null | undefined;

/** None for models of other dialects than the one that is asked about, and for those of no provider. */
export function findModelRules(modelId: ModelId, dialect?: Dialect): ModelRules {
  const id = modelId ?? '';
  const provider = findCloudProvider(id);
  if (!provider || (dialect && PROVIDERS[provider].dialect !== dialect)) return {};
  return PROVIDERS[provider].rules.find(([pattern]) => pattern.test(id))?.[1] ?? {};
}
