import { literalPattern } from './literal-pattern.js';

/** Scripts without spaces between words, or with endings that follow a name directly: there, a name has no edges. */
export const WITHOUT_EDGES =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;

/** What is not before and behind a whole word. A raised digit may be: in "Tim³" it belongs to a note. */
export const WORD_EDGES = ['(?<![\\p{L}\\p{Nd}₀-₉])', '(?![\\p{L}\\p{Nd}₀-₉])'] as const;

/** Puts `replacement` for a word or name, in capitals or not, but never within another word: "Tim" stays in "time". */
export function replaceWord(text: string, word: string, replacement: string): string {
  // Between the words of a name, a line may end.
  const literal = literalPattern(word).replace(/\s+/g, '\\s+');
  const edges = WITHOUT_EDGES.test(word) ? ['', ''] : WORD_EDGES;
  return text.replace(new RegExp(edges.join(literal), 'giu'), () => replacement);
}
