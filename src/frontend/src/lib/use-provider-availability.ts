import { CLOUD_PROVIDERS, type CloudProvider } from '../../../shared/models/catalog.js';
import type { ProvidersAnswer } from '../../../shared/models/provider-health.js';
import { useAnswer } from './use-answer.js';
import { useLocalModelFiles } from './use-local-model-files.js';

/** A large canvas shows hundreds of nodes that want to know. */
const SHARED = { freshForMs: 5000 };

/** Which providers have a key, and whether a local model is there. A failed answer leaves what was known. */
export function useProviderAvailability() {
  const { data } = useAnswer<ProvidersAnswer>('/api/health/providers', SHARED);
  const localModels = useLocalModelFiles(SHARED);
  const loaded = data !== null && localModels !== null;
  const hasKey = (id: CloudProvider) => loaded && data.providers[id].hasKey;
  const anyConfigured = CLOUD_PROVIDERS.some(hasKey);
  const hasLocalModel = loaded && localModels.length > 0;
  return {
    openai: hasKey('openai'),
    anthropic: hasKey('anthropic'),
    google: hasKey('google'),
    xai: hasKey('xai'),
    hasLocalModel,
    anyConfigured,
    anyAvailable: anyConfigured || hasLocalModel,
    loaded,
  };
}
