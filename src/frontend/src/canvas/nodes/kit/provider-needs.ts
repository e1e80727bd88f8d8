import type { useProviderAvailability } from '#lib/settings/use-provider-availability.js';
import type { ChatProvider } from '#shared/graph/node-families.js';

/** Whose models the chat nodes ask, by the names that settings and keys have for them. */
export const CLOUD_PROVIDER_OF = {
  gpt: 'openai',
  claude: 'anthropic',
  gemini: 'google',
  grok: 'xai',
} as const;

/** What has to be there before a chat node can have an answer. */
export const PROVIDER_NEEDS = {
  ...CLOUD_PROVIDER_OF,
  lumora: 'lumora',
  local: 'hasLocalModel',
} as const satisfies Record<ChatProvider, keyof ReturnType<typeof useProviderAvailability>>;
