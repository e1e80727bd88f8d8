import { shortenText } from '#shared/texts/cut-text.js';
import type { RefinerHistoryEntry, Revision } from '#shared/writing/writing-steps.js';
import { compareDrafts } from '../revisions/diff-hunks.js';
import { readSuggestion, type Suggestion } from './suggestion-category.js';

const CONTEXT_LENGTH = 40;

/**
 * What a revision changes beyond its suggestions. Models change more than they tell, and the user is to see all of it
 * before the revision is applied.
 */
export function findUnnamedChanges({ inputDraft, result }: RefinerHistoryEntry): Suggestion[] {
  const { revisedDraft } = result;
  if (!inputDraft || !revisedDraft) return [];
  const hunks = compareDrafts(applySuggestions(inputDraft, { ...result, revisedDraft }), revisedDraft);
  return hunks.flatMap((hunk, index) => {
    if (hunk.type === 'unchanged' || !(hunk.original + hunk.revised).trim()) return [];
    const [before, after] = [hunks[index - 1], hunks[index + 1]].map((next) =>
      next?.type === 'unchanged' ? next.text : '',
    );
    // A single word tells nothing by itself.
    const inContext = (words: string) =>
      words.trim() && (readEnd(before!) + words + readBeginning(after!)).trim();
    return readSuggestion({ original: inContext(hunk.original), suggested: inContext(hunk.revised) });
  });
}

/** The draft with what the revision has made of it by its suggestions. */
function applySuggestions(draft: string, { suggestions, revisedDraft }: Revision): string {
  return (suggestions ?? []).map(readSuggestion).reduce((text, { original, suggested }) => {
    const parts = original && revisedDraft.includes(suggested) ? text.split(original) : [];
    return parts.length === 2 ? parts.join(suggested) : text;
  }, draft);
}

function readEnd(text: string): string {
  const line = text.slice(text.lastIndexOf('\n') + 1);
  // Half a character would show as a box.
  return line.length > CONTEXT_LENGTH
    ? `…${line.slice(-CONTEXT_LENGTH).replace(/^[\uDC00-\uDFFF]/, '')}`
    : line;
}

function readBeginning(text: string): string {
  return shortenText(text.split('\n', 1)[0]!, CONTEXT_LENGTH);
}
