/*
 * Prepares a query once, as a folded phrase and its telling words, and hands back a function that
 * rates any number of texts against them.
 */
import { foldText } from '#shared/texts/fold-text.js';
import { isAsLongAs } from '#shared/texts/is-as-long-as.js';

const SHORTEST_WORD = 4;
const STOP_WORDS: ReadonlySet<string> = new Set(
  `what when where which while this that those these with from into they them their your yours there here have been were
  will would could should about just than then said such some only over much most many very also even still really`.split(
    /\s+/,
  ),
);

/** Rates texts by how many of the query's telling words they hold; the whole query counts as much again. */
export function buildMatcher(query: string) {
  const phrase = foldText(query.trim());
  const words = pickWords(phrase);

  return (text: string): { score: number; matched: string[] } => {
    const searched = foldText(text);
    if (searched.includes(phrase)) return { score: 2, matched: words };
    const matched = words.filter((word) => searched.includes(word));
    // The share lies between 0 and 1, below the 2 of a whole phrase: two of four words give 0.5.
    // pickWords returns at least one entry, so nothing is divided by zero.
    return { score: matched.length / words.length, matched };
  };
}

function pickWords(phrase: string): string[] {
  const longer = phrase.split(/\s+/).filter((word) => isAsLongAs(SHORTEST_WORD, word));
  const telling = longer.filter((word) => !STOP_WORDS.has(word));
  if (telling.length > 0) return telling;
  return longer.length > 0 ? longer : [phrase];
}
