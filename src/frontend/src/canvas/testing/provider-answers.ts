import { CLOUD_PROVIDERS, type CloudProvider, mapProviders } from '#shared/models/catalog.js';
import type { ModelInfo } from '#shared/models/model-info.js';

// What tests have the server answer.

/** To `/api/health/providers`, when only these providers have a key. */
export function keysOf(...withKey: CloudProvider[]) {
  return {
    providers: Object.fromEntries(CLOUD_PROVIDERS.map((id) => [id, { hasKey: withKey.includes(id) }])),
  };
}

/** To `/api/model-info`, when Claude is preferred. */
export const CLAUDE_PREFERRED: ModelInfo = {
  model: 'claude-sonnet-5',
  provider: 'anthropic',
  status: 'active',
  availableModels: { anthropic: ['claude-sonnet-5', 'claude-haiku-4-5'] },
  selectedModels: {
    ...mapProviders(() => undefined),
    anthropic: 'claude-sonnet-5',
    preferred: 'claude-sonnet-5',
  },
};
