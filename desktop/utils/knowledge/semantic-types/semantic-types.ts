import { isRecord, ownValue } from '#shared/values/unknown-values.js';
import { readTag } from '#store/records/read-tag.js';

/** What a memory says, whatever its storage type. Kept as one tag; memories without it behave as before. */
export const SEMANTIC_TYPES = Object.freeze([
  'fact',
  'decision',
  'preference',
  'pattern',
  'entity',
  'observation',
  'question',
] as const);

type SemanticType = (typeof SEMANTIC_TYPES)[number];

const TYPE_BY_FLAVOR: Record<string, SemanticType> = {
  pattern: 'pattern',
  throwback: 'fact',
  onthisday: 'fact',
  connection: 'observation',
  values: 'preference',
  question: 'question',
};

export function isValidSemanticType(value: unknown): value is SemanticType {
  return SEMANTIC_TYPES.some((type) => type === value);
}

export function getSemanticType(entry: unknown): SemanticType | null {
  const type = isRecord(entry) ? readTag(entry.tags, 'semantic-type') : undefined;
  return isValidSemanticType(type) ? type : null;
}

export function semanticTypeTag(type: unknown): string | null {
  return isValidSemanticType(type) ? `semantic-type:${type}` : null;
}

/** The type of a daily insight, by its flavour. */
export function flavorToSemanticType(flavor: string): SemanticType | null {
  return ownValue(TYPE_BY_FLAVOR, flavor) ?? null;
}
