import { MODEL_FAMILIES } from '#shared/models/catalog.js';

/** The families of models as the user sees them; `lumora` is what Lumora notes in her own name. */
export const GENUS_COLORS: Record<string, string> = {
  anthropic: '#10B981',
  openai: '#2563EB',
  google: '#DC2626',
  xai: '#EA580C',
  local: '#6366F1',
  lumora: '#FBBF24',
};

export const GENUS_LABELS: Record<string, string> = {
  ...MODEL_FAMILIES,
  local: 'Local',
  lumora: 'Lumora',
};
