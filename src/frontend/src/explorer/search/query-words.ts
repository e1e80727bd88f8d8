import { foldText, WORD } from '#shared/texts/fold-text.js';
import { foldedPattern } from '#shared/texts/folded-pattern.js';
import { literalPattern } from '#shared/texts/literal-pattern.js';
import { WITHOUT_EDGES, WORD_EDGES } from '#shared/texts/replace-word.js';

const SHORTEST_WORD = 3;

/**
 * For each word that is looked for, a pattern of its forms: "garden" stands in "gardens", but "rain" not in "drainage". `stems`
 * are those that the server has told; without them, all but the shortest words count.
 */
export function readQueryPatterns(query: string, stems?: readonly string[]): RegExp[] {
  return listBeginnings(query, stems).map((word) => toPattern(word, foldedPattern(word)));
}

/** The same for texts that `foldText` has read, which takes much less time. */
export function readFoldedPatterns(query: string, stems?: readonly string[]): RegExp[] {
  return listBeginnings(query, stems).map((word) => toPattern(word, literalPattern(word)));
}

/** Matches whichever comes next; null where there is nothing to match. */
export function joinPatterns(patterns: readonly RegExp[]): RegExp | null {
  return patterns.length > 0 ? new RegExp(patterns.map(({ source }) => source).join('|'), 'giu') : null;
}

function listBeginnings(query: string, stems?: readonly string[]): string[] {
  if (stems) return [...new Set(stems)];
  const words = (foldText(query).match(WORD) ?? []).filter(
    (word) => word.length >= SHORTEST_WORD || WITHOUT_EDGES.test(word),
  );
  return [...new Set(words.map(withoutPlural))];
}

function toPattern(beginning: string, letters: string): RegExp {
  if (WITHOUT_EDGES.test(beginning)) return new RegExp(letters, 'iu');
  // A "car" is neither a card nor a career.
  const [before, after] = WORD_EDGES;
  const ending = beginning.length <= SHORTEST_WORD ? `s?${after}` : '[\\p{L}\\p{M}]*';
  return new RegExp(`${before}${letters}${ending}`, 'iu');
}

const withoutPlural = (word: string) => (word.length > SHORTEST_WORD ? word.replace(/(?<!s)s$/, '') : word);
