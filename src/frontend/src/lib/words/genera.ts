import { MODEL_FAMILIES, NAMED_PROVIDERS, PROVIDERS } from '#shared/models/catalog.js';

/** The families of models as the user sees them, in the order of legends; `lumora` is what Lumora notes in her own name. */
export const GENUS_COLORS: Record<string, string> = {
  ...Object.fromEntries(NAMED_PROVIDERS.map((id) => [id, PROVIDERS[id].accentMuted])),
  anthropic: '#10B981',
  local: '#6366F1',
  lumora: '#FBBF24',
};

export const GENUS_LABELS: Record<string, string> = {
  ...MODEL_FAMILIES,
  local: 'Local',
  lumora: 'Lumora',
};
