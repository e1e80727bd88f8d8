/*
 * Puts quotes that a revision has reworded back into known words, and writes the notes that tell
 * the user so. A press release that passes `protectsQuotes` is measured against the user's
 * quotation rows; other pieces are measured against the quotes of their own draft, with the
 * sources as further known wording. Both ways overwrite `result.revisedDraft` in place and end in
 * a list of changes, which is counted by type and worded from one of two tables.
 */
import type { WritingPiece } from '#shared/writing/writing.js';
import type { Revision } from '#shared/writing/writing-steps.js';
import { changeProse } from '../draft-text/code-parts.js';
import { protectsQuotes } from '../drafting/written-draft.js';
import { candidatesFromDraft } from '../press-release/quote-candidates.js';
import {
  enforceQuotePreservation,
  type QuoteChange,
  restoreQuotes,
} from '../press-release/quote-preservation.js';

/**
 * The key is the change's own type, so a new type does not compile until both tables word it.
 * `describeChanges` has its own list of types, which needs the new one as well.
 */
type Notes = Record<QuoteChange['type'], (count: number, quotes: string) => string>;

const SUPPLIED: Notes = {
  restored: (count, quotes) =>
    `${count} ${quotes} the refiner had altered ${count === 1 ? 'was' : 'were'} silently restored to the verbatim text from your Quotations rows. Because the restoration happened before the diff was computed, the diff view shows your ${quotes} as unchanged from the current draft — this is correct; the refiner's altered version was never persisted. To allow the refiner to rephrase quotes, check the "Allow editorial revision of quotations" toggle in the Brief column.`,
  'skipped-too-large': (count, quotes) =>
    `${count} altered ${quotes} left in place (the verbatim source was much longer than the draft quote, suggesting the model was using attribution convention — short opening + continuation — and a wholesale restore would have duplicated content). Review the affected ${quotes} and edit manually if needed.`,
  invented: (count, quotes) =>
    `${count} apparently-invented ${quotes} detected (no close match in your Quotations rows) and left in place — review and replace before publishing.`,
};

const FROM_DRAFT: Notes = {
  restored: (count, quotes) =>
    `${count} ${quotes} the refiner had altered ${count === 1 ? 'has' : 'have'} the words of your draft again.`,
  'skipped-too-large': (count, quotes) =>
    `${count} ${quotes} the refiner had altered and shortened ${count === 1 ? 'was' : 'were'} left in place. Compare the affected ${quotes} with your draft before you apply the revision.`,
  invented: (count, quotes) =>
    `${count} ${quotes} of the revision ${count === 1 ? 'stands' : 'stand'} neither in your draft nor in your sources. Check the wording before you apply the revision.`,
};

/**
 * Quotes are what people have said, in every kind of text. Those that a revision has reworded get the words that the user
 * has supplied, or else those of the draft. Gives what the user is told of it.
 */
export function keepQuotes(result: Revision, piece: WritingPiece): string[] {
  const { quotations, quotationsList, quotesProtected, draft, sources } = piece;
  // Only an explicit `false` switches this off; a piece without the setting has its quotes kept.
  if (quotesProtected === false) return [];
  // A press release that fails `protectsQuotes` is not let through: it goes on to the comparison
  // with its draft below.
  if (piece.writingType === 'press_release' && protectsQuotes(piece)) {
    const quoted = enforceQuotePreservation(result.revisedDraft, quotations ?? '', quotationsList);
    result.revisedDraft = quoted.draft;
    return describeChanges(quoted.changes, SUPPLIED);
  }
  // Gathered outside the callback, so that the notes count the changes of all its calls together.
  const changes: QuoteChange[] = [];
  const own = candidatesFromDraft(draft);
  const known = { sources: sources.map(({ content }) => content ?? ''), original: draft };
  result.revisedDraft = changeProse(result.revisedDraft, (prose) => {
    const quoted = restoreQuotes(prose, own, known);
    changes.push(...quoted.changes);
    return quoted.draft;
  });
  return describeChanges(changes, FROM_DRAFT);
}

function describeChanges(changes: QuoteChange[], notes: Notes): string[] {
  // The array fixes the order of the notes, and a type without changes adds none. Two restored
  // quotes and one invented give two notes, "2 quotes …" before "1 quote …".
  return (['restored', 'skipped-too-large', 'invented'] as const).flatMap((type) => {
    const count = changes.filter((change) => change.type === type).length;
    return count > 0 ? `Quote-preservation: ${notes[type](count, count === 1 ? 'quote' : 'quotes')}` : [];
  });
}
