import { useAnswer } from '#lib/server/use-answer.js';
import { useLocalModelFiles } from '#lib/settings/use-local-model-files.js';
import type { LocalModelStatus } from '#shared/models/local-models.js';

/** The file of the local model that is in memory now. */
export function useLoadedModel(): string | null {
  // The question starts the engine, which who has no model does not need.
  const hasModels = Boolean(useLocalModelFiles({ freshForMs: 5000 })?.length);
  const path = hasModels ? '/api/local-models/status' : null;
  const { data } = useAnswer<LocalModelStatus>(path, { everyMs: 5000 });
  return (data?.loaded && data.modelName) || null;
}
