import type { PressProfile, WritingPiece } from '#shared/writing/writing.js';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';
import { protectsQuotes } from '../drafting/written-draft.js';
import { enforceQuotePreservation, type QuoteChange } from '../press-release/quote-preservation.js';
import { injectPressDatelineCity, stripPressReleaseTail } from '../press-release/tail.js';

const SHORTEST_TAIL = 50;

const TAIL_NOTE =
  "Tail strip: the refiner added (or preserved) About/Media Contact/### sections that don't belong in the body — these were removed because Finalize appends them deterministically from your Press Profile. The revised draft now correctly ends at the closing line of the body.";

/** Puts right what models do to press releases whatever they are told, and tells the user so in the assessment. */
export function fixRelease(
  result: RefinerHistoryEntry['result'],
  piece: WritingPiece,
  pressProfile: PressProfile | null,
): void {
  const notes: string[] = [];
  const body = stripPressReleaseTail(result.revisedDraft, pressProfile);
  // A draft that is nothing but a tail stays: applied, an empty one would take the user's text away.
  if (body.trim()) {
    if (result.revisedDraft.length - body.length > SHORTEST_TAIL) notes.push(TAIL_NOTE);
    result.revisedDraft = body;
  }
  result.revisedDraft = injectPressDatelineCity(result.revisedDraft, pressProfile);
  if (protectsQuotes(piece)) {
    const { quotations, quotationsList } = piece;
    const { draft, changes } = enforceQuotePreservation(
      result.revisedDraft,
      quotations ?? '',
      quotationsList,
    );
    result.revisedDraft = draft;
    notes.push(...describeQuoteChanges(changes));
  }
  if (notes.length > 0) {
    result.assessment = [notes.join(' '), result.assessment].filter(Boolean).join(' — ');
  }
}

function describeQuoteChanges(changes: QuoteChange[]): string[] {
  const describe = (type: QuoteChange['type'], note: (count: number, quotes: string) => string) => {
    const count = changes.filter((change) => change.type === type).length;
    return count > 0 ? [`Quote-preservation: ${note(count, count === 1 ? 'quote' : 'quotes')}`] : [];
  };
  return [
    ...describe('restored', (count, quotes) =>
      `${count} ${quotes} the refiner had altered ${count === 1 ? 'was' : 'were'} silently restored to the verbatim text from your Quotations rows. Because the restoration happened before the diff was computed, the diff view shows your ${quotes} as unchanged from the current draft — this is correct; the refiner's altered version was never persisted. To allow the refiner to rephrase quotes, check the "Allow editorial revision of quotations" toggle in the Brief column.`),
    ...describe('skipped-too-large', (count, quotes) =>
      `${count} altered ${quotes} left in place (the verbatim source was much longer than the draft quote, suggesting the model was using attribution convention — short opening + continuation — and a wholesale restore would have duplicated content). Review the affected ${quotes} and edit manually if needed.`),
    ...describe('invented', (count, quotes) =>
      `${count} apparently-invented ${quotes} detected (no close match in your Quotations rows) and left in place — review and replace before publishing.`),
  ];
}
