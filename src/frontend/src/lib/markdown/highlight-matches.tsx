import type { ReactNode } from 'react';
import { foldedPattern } from '#shared/texts/folded-pattern.js';
import { SearchMark } from './search-mark.js';

/** The text with every occurrence of the term marked, however its letters are written. */
export function highlightMatches(text: string | undefined, term: string | undefined): ReactNode[] {
  if (!text || !term) return [text ?? ''];
  const pieces = text.split(new RegExp(`(${foldedPattern(term)})`, 'i'));
  // `split` also gives what the group in the pattern has matched: every second piece is a match.
  // biome-ignore lint/suspicious/noArrayIndexKey: the pieces have no other identity
  return pieces.map((piece, index) => (index % 2 ? <SearchMark key={index}>{piece}</SearchMark> : piece));
}
