import type { CloudProvider } from '../../../src/shared/models/catalog.js';
import type { SettingsValues } from '../../settings/settings-values.js';

export const PROVIDER_KEY_SETTING = {
  openai: 'openaiApiKey',
  anthropic: 'anthropicApiKey',
  google: 'googleApiKey',
  xai: 'xaiApiKey',
} as const satisfies Record<CloudProvider, keyof SettingsValues>;

export const PROVIDER_MODEL_SETTING = {
  openai: 'openaiModel',
  anthropic: 'anthropicModel',
  google: 'googleModel',
  xai: 'xaiModel',
} as const satisfies Record<CloudProvider, keyof SettingsValues>;

export function hasApiKey(provider: CloudProvider, settings: Partial<SettingsValues>): boolean {
  return Boolean(settings[PROVIDER_KEY_SETTING[provider]]);
}
