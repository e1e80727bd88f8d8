import { useCallback, useEffect, useState } from 'react';
import type {
  LocalModelInfo,
  LocalModelStatus,
  LocalModelTools,
  RecommendedModel,
  VisionRuntimeStatus,
} from '../../../shared/models/local-models.js';
import { errorMessage } from '../../../shared/records.js';
import { getJson } from '../lib/api.js';

/** What is missing has not been read yet. */
export type LocalModels = {
  status?: LocalModelStatus;
  models?: LocalModelInfo[];
  recommended?: RecommendedModel[];
  tools?: LocalModelTools;
  visionRuntime?: VisionRuntimeStatus;
  preferredModel?: string;
};

type ModelList<Model> = { models: Model[] };
type ModelInfo = { model?: string; selectedModels?: { preferred?: string } };

/** Everything about the models on this machine, as the server has it. */
export function useLocalModels() {
  const [known, setKnown] = useState<LocalModels>({});
  const [error, setError] = useState<string | null>(null);
  const [isLoading, setIsLoading] = useState(true);

  const show = useCallback((change: LocalModels) => setKnown((known) => ({ ...known, ...change })), []);

  const refresh = useCallback(async () => {
    const answers = await Promise.allSettled<LocalModels>([
      getJson<LocalModelStatus>('/api/local-models/status').then((status) => ({ status })),
      getJson<ModelList<LocalModelInfo>>('/api/local-models/list').then(({ models }) => ({ models })),
      getJson<ModelList<RecommendedModel>>('/api/local-models/recommended').then(({ models }) => ({
        recommended: models,
      })),
      getJson<LocalModelTools>('/api/local-models/tools').then((tools) => ({ tools })),
      getJson<VisionRuntimeStatus>('/api/local-models/vision-runtime/status').then((visionRuntime) => ({
        visionRuntime,
      })),
      getJson<ModelInfo>('/api/model-info').then(({ model, selectedModels }) => ({
        preferredModel: selectedModels?.preferred ?? model,
      })),
    ]);
    // What could not be read stays as it was, and the banner tells why.
    for (const answer of answers) if (answer.status === 'fulfilled') show(answer.value);
    const failed = answers.find((answer) => answer.status === 'rejected');
    setError(failed ? errorMessage(failed.reason) : null);
    setIsLoading(false);
  }, [show]);
  useEffect(() => void refresh(), [refresh]);

  return { known, error, isLoading, refresh, show };
}
