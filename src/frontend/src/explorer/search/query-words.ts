import { literalPattern } from '#shared/texts/literal-pattern.js';
import { WITHOUT_EDGES } from '#shared/texts/replace-word.js';

const WORD = /[\p{L}\p{M}\p{N}]+/gu;
const ACCENTS = /[\u0300-\u036f]/g;
const SHORTEST_WORD = 3;

/**
 * For each word that is looked for, a pattern of its forms: "garden" stands in "gardens", but "rain" not in "drainage". `stems`
 * are those that the server has told; without them, all but the shortest words count.
 */
export function readQueryPatterns(query: string, stems?: readonly string[]): RegExp[] {
  const typed = query.normalize('NFC').match(WORD) ?? [];
  const beginnings = stems
    ? stems.map((stem) => typed.find((word) => fold(word).startsWith(stem))?.slice(0, stem.length) ?? stem)
    : typed.filter((word) => word.length >= SHORTEST_WORD || WITHOUT_EDGES.test(word)).map(withoutPlural);
  return [...new Set(beginnings)].map((word) => new RegExp(writePattern(word), 'iu'));
}

/** Matches whichever comes next; null where there is nothing to match. */
export function joinPatterns(patterns: readonly RegExp[]): RegExp | null {
  return patterns.length > 0 ? new RegExp(patterns.map(({ source }) => source).join('|'), 'giu') : null;
}

function writePattern(beginning: string): string {
  const literal = literalPattern(beginning);
  if (WITHOUT_EDGES.test(beginning)) return literal;
  // A "car" is neither a card nor a career.
  const ending = beginning.length <= SHORTEST_WORD ? 's?(?![\\p{L}\\p{N}])' : '[\\p{L}\\p{M}]*';
  return `(?<![\\p{L}\\p{N}])${literal}${ending}`;
}

const fold = (word: string) => word.toLowerCase().normalize('NFD').replace(ACCENTS, '').normalize('NFC');

const withoutPlural = (word: string) => (word.length > SHORTEST_WORD ? word.replace(/(?<!s)s$/, '') : word);
