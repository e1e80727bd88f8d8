import { measureKept } from '#lib/documents/match-paragraphs.js';
import { mergeTexts } from '#lib/documents/merge-texts.js';
import { splitBlocks } from '#lib/documents/text-blocks.js';
import { findHeadline, withDraftTitle } from '#shared/writing/draft-title.js';

/** A revised draft with what the author has written since the revising began. */
export function mergeRevision(base: string, current: string, revised: string): string {
  if (current === base || current === revised) return revised;
  const [before, now, next] = [base, current, revised].map((text) => splitBlocks(text, 'markdown')) as [
    string[],
    string[],
    string[],
  ];
  // Another draft altogether, which cannot go with the revision.
  if (Math.max(measureKept(before, now), measureKept(next, now)) < 0.5) return revised;
  const theirs = withNewTitle(base, current, revised);
  return mergeTexts({ base, mine: current, theirs }, 'markdown').text;
}

/** Where the author has found another title meanwhile, that of the revision would stand below it. */
function withNewTitle(base: string, current: string, revised: string): string {
  const title = findHeadline(current)?.title;
  const isRenamed = title && title !== findHeadline(base)?.title;
  return isRenamed && findHeadline(revised) ? withDraftTitle(revised, title, 'blog') : revised;
}
