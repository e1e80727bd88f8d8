import type { CloudProvider } from '#shared/models/catalog.js';
import { ownValue } from '#shared/values/unknown-values.js';
import type { ProviderKeys } from '../../settings/settings-values.js';
import { PROVIDER_KEY_SETTING, toUsableKey } from '../../utils/models/providers/provider-keys.js';

export type ServiceInfo = {
  name: string;
  description: string;
  enables: string;
  /** How the vendor's keys begin. */
  keyPrefix: string;
};

type ProviderInfo = ServiceInfo & {
  /** Reported and tested while the provider's model setting is empty. */
  defaultModel: string;
};

/** In the order of every listing. */
export const PROVIDER_INFO: Readonly<Record<CloudProvider, ProviderInfo>> = {
  openai: {
    name: 'OpenAI',
    defaultModel: 'gpt-5.4',
    description: 'GPT models and DALL-E image generation',
    enables: 'GPT chat nodes, ImageGen (DALL-E 3)',
    keyPrefix: 'sk-',
  },
  anthropic: {
    name: 'Anthropic',
    defaultModel: 'claude-sonnet-4-6',
    description: 'Claude models for conversation and analysis',
    enables: 'Claude chat nodes, Orchestrator (Roundtable)',
    keyPrefix: 'sk-ant-',
  },
  google: {
    name: 'Google',
    defaultModel: 'gemini-3.1-pro-preview',
    description: 'Gemini models and Imagen image generation',
    enables: 'Gemini chat nodes, ImageGen (Imagen 4)',
    keyPrefix: 'AI',
  },
  xai: {
    name: 'xAI',
    defaultModel: 'grok-4.3',
    description: 'Grok models and Aurora image generation',
    enables: 'Grok chat nodes, ImageGen (Grok Aurora)',
    keyPrefix: 'xai-',
  },
};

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
