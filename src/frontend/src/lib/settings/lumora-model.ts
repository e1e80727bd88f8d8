import type { ModelInfo } from '#shared/models/model-info.js';

/** The model that speaks as Lumora. */
export function currentLumoraModel({ selectedModels, model }: ModelInfo): string {
  return selectedModels.preferred || model || '';
}

export function isLocalModel(id: string): boolean {
  return id.startsWith('local:');
}
