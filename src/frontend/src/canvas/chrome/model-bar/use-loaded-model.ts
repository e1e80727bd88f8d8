import type { LocalModelStatus } from '../../../../../shared/models/local-models.js';
import { isBuilt } from '../../../lib/features.js';
import { useAnswer } from '../../../lib/use-answer.js';

/** The file of the local model that is in memory now. */
export function useLoadedModel(): string | null {
  const path = isBuilt('localModels') ? '/api/local-models/status' : null;
  const { data } = useAnswer<LocalModelStatus>(path, { everyMs: 5000 });
  return (data?.loaded && data.modelName) || null;
}
