import { foldedPattern } from '#shared/texts/folded-pattern.js';

export const MIN_TERM_LENGTH = 3;
export const MAX_MATCHES = 500;

/** Every place where the term begins, with or without accents: "anana" stands in "ananana" twice. */
export function countFindMatches(text: string, term: string): number {
  if (!term.trim()) return 0;
  const pattern = findPattern(term);
  let count = 0;
  for (let found = pattern.exec(text); found; found = pattern.exec(text)) {
    count++;
    pattern.lastIndex = found.index + 1;
  }
  return count;
}

/** The places that are marked, none of which lies over another. */
export function listFindMarks(text: string, term: string): { start: number; end: number }[] {
  if (term.trim().length < MIN_TERM_LENGTH) return [];
  const marks: { start: number; end: number }[] = [];
  for (const { index, 0: match } of text.matchAll(findPattern(term))) {
    marks.push({ start: index, end: index + match.length });
    if (marks.length === MAX_MATCHES) break;
  }
  return marks;
}

// Comparing folded texts would shift all places behind a letter that becomes two.
function findPattern(term: string): RegExp {
  return new RegExp(foldedPattern(term), 'gi');
}
