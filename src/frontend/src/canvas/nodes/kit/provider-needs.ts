import type { useProviderAvailability } from '#lib/settings/use-provider-availability.js';
import type { ChatProvider } from '#shared/graph/node-families.js';
import { mapFamilies } from '#shared/models/catalog.js';

/** Whose models the chat nodes ask, by the names that settings and keys have for them. */
export const CLOUD_PROVIDER_OF = mapFamilies((_provider, id) => id);

/** What has to be there before a chat node can have an answer. */
export const PROVIDER_NEEDS = {
  ...CLOUD_PROVIDER_OF,
  lumora: 'lumora',
  local: 'hasLocalModel',
} as const satisfies Record<ChatProvider, keyof ReturnType<typeof useProviderAvailability>>;
