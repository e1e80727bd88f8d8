import { MODEL_FAMILIES, NAMED_PROVIDERS } from '#shared/models/catalog.js';

const SPEAKERS = ['Lumora', ...NAMED_PROVIDERS.map((id) => MODEL_FAMILIES[id]), 'Local', 'Assistant', 'AI'];

const SPEAKER_PREFIX_PATTERNS = [
  // [2025-03-14T09:26:53Z]
  /\[\d{4}-\d\d-\d\d[T\s]\d\d:\d\d(:\d\d)?(Z|[+-]\d\d:?\d\d)?\]/,
  // [9:26 PM]
  /\[\d{1,2}:\d\d(:\d\d)?\s*(AM|PM|am|pm)?\]/,
  new RegExp(`\\[(${SPEAKERS.join('|')})\\]`, 'i'),
].map(({ source, flags }) => new RegExp(`^\\s*${source}\\s*:?\\s*`, flags));

const MAX_PREFIXES = 5;

/** Models copy the marks of time and speaker from the history that they are given; readers need neither. */
export function stripSpeakerPrefix(text: string): string {
  let rest = text;
  for (let round = 0; round < MAX_PREFIXES; round++) {
    const pattern = SPEAKER_PREFIX_PATTERNS.find((pattern) => pattern.test(rest));
    if (!pattern) break;
    rest = rest.replace(pattern, '');
  }
  return rest;
}
