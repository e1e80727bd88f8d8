import type { CloudProvider, ModelProvider } from './catalog.js';

/** What `GET /api/model-info` answers: the model in use, and those to choose from. */
export type ModelInfo = {
  model: string;
  provider: ModelProvider;
  status: 'active';
  /** The ids of the enabled models, by provider. */
  availableModels: Record<string, string[]>;
  selectedModels: Record<CloudProvider | 'preferred', string | undefined>;
};
