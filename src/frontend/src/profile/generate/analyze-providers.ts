import { useState } from 'react';
import { useProviderAvailability } from '#lib/settings/use-provider-availability.js';
import { CLOUD_PROVIDERS, type ModelProvider, PROVIDERS } from '#shared/models/catalog.js';

export type ProviderAvailability = ReturnType<typeof useProviderAvailability>;

/** Here, some have the colours of their makers. */
const OWN_COLORS: Partial<Record<ModelProvider, string>> = {
  openai: '#10A37F',
  anthropic: '#D97706',
  google: '#4285F4',
};

/** Who may write a portrait of the user. The first one with a key is the choice until the user makes another. */
export const ANALYZE_PROVIDERS: readonly { id: ModelProvider; label: string; color: string }[] = [
  ...CLOUD_PROVIDERS.map((id) => ({
    id,
    label: PROVIDERS[id].family,
    color: OWN_COLORS[id] ?? PROVIDERS[id].accent,
  })),
  { id: 'local', label: 'Local', color: '#10B981' },
];

export const ANALYZE_PROVIDER_LABELS = Object.fromEntries(
  ANALYZE_PROVIDERS.map(({ id, label }) => [id, label]),
) as Record<ModelProvider, string>;

export function isAnalyzeProviderAvailable(id: ModelProvider, availability: ProviderAvailability): boolean {
  return id === 'local' ? availability.hasLocalModel : availability[id];
}

export function useAnalyzeProvider() {
  const availability = useProviderAvailability();
  const [chosen, choose] = useState<ModelProvider>('openai');
  const offered = ANALYZE_PROVIDERS.filter(({ id }) => isAnalyzeProviderAvailable(id, availability));
  // A key may be removed while the screen is open.
  const provider = offered.some(({ id }) => id === chosen) ? chosen : (offered[0]?.id ?? chosen);
  return { availability, provider, choose, hasNone: availability.loaded && offered.length === 0 };
}
