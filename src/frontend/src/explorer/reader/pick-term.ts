import { foldText } from '#shared/texts/fold-text.js';
import { joinPatterns, readQueryPatterns } from '../search/query-words.js';

/** What was searched for as it stands in the text, or else the longest of its words that does. */
export function pickTerm(content: string, query: string): string {
  const phrase = query.trim();
  if (!phrase || foldText(content).includes(foldText(phrase))) return phrase;
  const pattern = joinPatterns(readQueryPatterns(query));
  const found = new Set(pattern && Array.from(content.matchAll(pattern), ([word]) => word));
  const [longest = '', ...others] = [...found].sort((a, b) => b.length - a.length);
  // By "garden", the gardens are found as well.
  return others.findLast((word) => foldText(longest).startsWith(foldText(word))) ?? longest;
}
