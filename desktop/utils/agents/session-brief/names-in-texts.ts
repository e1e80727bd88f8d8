import { foldText } from '#shared/texts/fold-text.js';
import { literalPattern } from '#shared/texts/literal-pattern.js';
import { WITHOUT_EDGES } from '#shared/texts/replace-word.js';

/** Before and after a name: "api" stands neither in "rapid" nor in "orion-api", and "C" not in "C#". */
const EDGES = ['(?<![\\p{L}\\p{M}\\p{Nd}₀-₉_]|[\\p{L}\\p{Nd}][-.])', '(?![\\p{L}\\p{M}\\p{Nd}₀-₉_+#])'];

/** Tells whether a text names something that has one of these names, and not only something whose name is longer. */
export function createNameFinder(names: readonly string[]): (text: string) => boolean {
  const patterns = names.map(foldText).map((name) => {
    const [before, after] = WITHOUT_EDGES.test(name) ? ['', ''] : EDGES;
    return new RegExp(`${before}${literalPattern(name)}${after}`, 'u');
  });
  return (text) => patterns.length > 0 && patterns.some((pattern) => pattern.test(foldText(text)));
}
