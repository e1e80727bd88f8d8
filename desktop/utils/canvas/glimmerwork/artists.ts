import type { GlimmerworkArtist } from '#shared/graph/glimmerwork.js';
import { MODEL_FAMILIES, NAMED_PROVIDERS } from '#shared/models/catalog.js';
import { ownValue } from '#shared/values/unknown-values.js';

export const ARTIST_FAMILIES = NAMED_PROVIDERS.map((id) => ({ id, name: MODEL_FAMILIES[id] }));

/** Pieces are credited by these names for good; other models by their family and id. */
const MODEL_NAMES: Record<string, string> = {
  'claude-opus-5': 'Claude Opus 5',
  'claude-opus-4-8': 'Claude Opus 4.8',
  'claude-opus-4-7': 'Claude Opus 4.7',
  'claude-fable-5': 'Claude Fable 5',
  'claude-sonnet-5': 'Claude Sonnet 5',
  'claude-haiku-4-5': 'Claude Haiku 4.5',
  'gpt-5': 'GPT-5',
  'gemini-3-pro': 'Gemini 3 Pro',
  'grok-4': 'Grok 4',
};

/** The model that answers for a provider. Null for a provider that there is not. */
export function findArtist(
  provider: unknown,
  getModelForProvider: (provider: string) => string,
): GlimmerworkArtist | null {
  if (provider === 'local') return { id: 'local', label: 'a local model', provider: 'local' };
  const family = ARTIST_FAMILIES.find(({ id }) => id === provider);
  if (!family) return null;
  const id = getModelForProvider(family.id) || family.id;
  return { id, label: ownValue(MODEL_NAMES, id) ?? `${family.name} (${id})`, provider: family.id };
}
