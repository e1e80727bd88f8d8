import type { CloudProvider } from '#shared/models/catalog.js';
import type { SettingsValues } from '../../../settings/settings-values.js';

export const PROVIDER_MODEL_SETTING = {
  openai: 'openaiModel',
  anthropic: 'anthropicModel',
  google: 'googleModel',
  xai: 'xaiModel',
} as const satisfies Record<CloudProvider, keyof SettingsValues>;
