import type { CloudProvider } from '../../../src/shared/models/catalog.js';
import type { SettingsValues } from '../../settings/settings-values.js';
import { isSealedValue } from '../encryption/local-encryption.js';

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

/** A key that cannot be opened on this machine is none: a provider chosen for it could not answer. */
export function hasApiKey(provider: CloudProvider, settings: Partial<SettingsValues>): boolean {
  const key = settings[PROVIDER_KEY_SETTING[provider]];
  return Boolean(key) && !isSealedValue(key);
}
