import { type CloudProvider, mapProviders } from '#shared/models/catalog.js';
import { ownValue } from '#shared/values/unknown-values.js';
import type { ProviderKeys } from '../../../settings/settings-values.js';
import { PROVIDER_KEY_SETTING, toUsableKey } from './provider-keys.js';

export type ServiceInfo = {
  name: string;
  description: string;
  enables: string;
  /** How the vendor's keys begin. */
  keyPrefix: string;
};

/** In the order of every listing. */
export const PROVIDER_INFO: Readonly<Record<CloudProvider, ServiceInfo>> = mapProviders((provider) => ({
  name: provider.maker,
  description: provider.description,
  enables: provider.enables,
  keyPrefix: provider.shownKeyPrefix ?? provider.keyPrefix,
}));

export const OPTIONAL_SERVICES: Readonly<Record<string, ServiceInfo>> = {
  tavily: {
    name: 'Tavily',
    description: 'Enhanced web search with structured results',
    enables:
      'Better search results in tool calls. Without this, keyless DuckDuckGo/Wikipedia fallback is used.',
    keyPrefix: 'tvly-',
  },
  semrush: {
    name: 'Semrush',
    description: 'SEO keyword research (search volume, related keywords, competition)',
    enables:
      'In the Writing feature, the "Suggest related keywords" button surfaces Semrush-sourced suggestions with search volume + competition. Without a key, the related-keywords field is manual-only.',
    keyPrefix: '',
  },
};

/** Where the key of each provider and service is kept. */
export const KEY_SETTING: Readonly<Record<string, keyof ProviderKeys>> = {
  ...PROVIDER_KEY_SETTING,
  tavily: 'tavilyApiKey',
  semrush: 'semrushApiKey',
};

export function readStoredKey(id: string, settings: ProviderKeys): 'usable' | 'unreadable' | 'none' {
  const keySetting = ownValue(KEY_SETTING, id);
  const key = keySetting ? settings[keySetting].trim() : '';
  if (key === '') return 'none';
  return toUsableKey(key) ? 'usable' : 'unreadable';
}
