/*
 * Asks the server for the model files on this computer, or gives an empty list without a request
 * where the feature is not built.
 */
import type { LocalModelInfo } from '../../../shared/models/local-models.js';
import { getJson } from './api.js';
import { isBuilt } from './features.js';

/** The model files on this computer. */
export async function listLocalModels(): Promise<LocalModelInfo[]> {
  if (!isBuilt('localModels')) return [];
  const { models } = await getJson<{ models?: LocalModelInfo[] }>('/api/local-models/list');
  return models ?? [];
}
