import type { LocalModelList } from '#shared/models/local-models.js';
import { useAnswer } from '../server/use-answer.js';

/** The names of the model files on this computer; null until it is known whether there are any. */
export function useLocalModelFiles(options?: { freshForMs: number }): string[] | null {
  const { data, error } = useAnswer<LocalModelList>('/api/local-models/list', options);
  if (data) return data.models.map(({ filename }) => filename);
  return error ? [] : null;
}
