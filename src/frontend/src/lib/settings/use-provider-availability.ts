import { CLOUD_PROVIDERS, type CloudProvider, mapProviders } from '#shared/models/catalog.js';
import type { ModelInfo } from '#shared/models/model-info.js';
import type { ProvidersAnswer } from '#shared/models/provider-health.js';
import { useAnswer } from '../server/use-answer.js';
import { currentLumoraModel, isLocalModel } from './lumora-model.js';
import { useLocalModelFiles } from './use-local-model-files.js';

/** On a large canvas, hundreds of nodes ask for this. So a known answer does for a while. */
const SHARED = { freshForMs: 5000 };

/** Which providers have a key, and whether a local model is there. A failed answer leaves what was known. */
export function useProviderAvailability() {
  const { data } = useAnswer<ProvidersAnswer>('/api/health/providers', SHARED);
  const localModels = useLocalModelFiles(SHARED);
  const { data: models } = useAnswer<ModelInfo>('/api/model-info', SHARED);
  const loaded = data !== null && localModels !== null;
  const hasKey = (id: CloudProvider) => loaded && data.providers[id].hasKey;
  const anyConfigured = CLOUD_PROVIDERS.some(hasKey);
  const hasLocalModel = loaded && localModels.length > 0;
  return {
    ...mapProviders((_provider, id) => hasKey(id)),
    hasLocalModel,
    anyConfigured,
    anyAvailable: anyConfigured || hasLocalModel,
    /** Whether Lumora can answer. Her model may be one on this computer, if the user has chosen it. */
    lumora: anyConfigured || (models !== null && isLocalModel(currentLumoraModel(models))),
    loaded,
  };
}
