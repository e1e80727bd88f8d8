/*
 * Keeps the quotation rows on screen in step with those of the open piece. Edits go to local state
 * first and, tidied, to the piece. When the piece changes from elsewhere, the rows follow it.
 * Removing offers an undo, and older free text can be converted into rows.
 */
import { useState } from 'react';
import { confirm } from '#lib/window/confirm.js';
import { tellDeleted } from '#lib/window/offer-undo.js';
import type { QuotationItem } from '#shared/writing/writing.js';
import { usePiece, useWriting } from '../state/use-writing.js';
import { newQuotation } from './new-quotation.js';
import { readLegacyQuotations } from './read-legacy-quotations.js';

/**
 * The rows as they are being written. The server drops those without a text and trims the others, which must not happen
 * while somebody types in them.
 */
export function useQuotations() {
  const writing = useWriting();
  const { quotationsList, quotations } = usePiece();
  const [rows, setRows] = useState(quotationsList);
  const [error, setError] = useState<string | null>(null);
  // Both sides are tidied, so "Hello " on screen equals a stored "Hello" and keeps its space.
  // Setting state while rendering ends after one round, as the rows then are the stored ones.
  if (!isSame(tidy(rows), tidy(quotationsList))) setRows(quotationsList);

  // The piece must change along with the rows, or the check above would put the old list back.
  function edit(next: QuotationItem[]): void {
    setRows(next);
    const stored = tidy(next);
    if (!isSame(stored, tidy(quotationsList))) writing.editPiece({ quotationsList: stored });
  }

  function remove(removed: QuotationItem): void {
    // Noted now, because another piece may be open by the time of the undo.
    const pieceId = writing.readPiece()?.id;
    edit(rows.filter((row) => row.id !== removed.id));
    if (!removed.text.trim()) return;
    tellDeleted(removed.text, async () => {
      const piece = writing.readPiece();
      if (piece?.id !== pieceId) throw new Error('Its piece is not open any more');
      writing.editPiece({ quotationsList: [...(piece?.quotationsList ?? []), removed] });
    });
  }

  async function convertLegacy(): Promise<void> {
    const found = readLegacyQuotations(quotations);
    if (found.length === 0) {
      return setError(
        'Could not parse any quotations from the legacy text. Add rows manually with the + Add quotation button.',
      );
    }
    const isWanted = await confirm({
      title: 'Convert the quotations?',
      message: `Convert ${found.length} quotation${found.length === 1 ? '' : 's'} to structured rows? The legacy free-text field will be cleared.`,
      confirmLabel: 'Convert',
    });
    if (!isWanted) return;
    setError(null);
    const converted = found.map((text, position) => newQuotation(text, position));
    // Read again after the dialog, so that the new rows join the list as it is now.
    const { quotationsList = [] } = writing.readPiece() ?? {};
    // One save for both, so the text is not cleared without its rows being there.
    await writing.savePiece({ quotationsList: [...quotationsList, ...converted], quotations: '' });
  }

  return {
    rows,
    // Lives only in local state until it has a text, since tidy drops it.
    add: () => edit([...rows, newQuotation('', rows.length)]),
    change: (changed: QuotationItem) => edit(rows.map((row) => (row.id === changed.id ? changed : row))),
    remove,
    legacyText: quotations.trim(),
    convertLegacy,
    error,
  };
}

/**
 * Builds each row with its fields in a fixed order, which isSame needs, and leaves out
 * questionContext when it is empty.
 */
function tidy(rows: QuotationItem[]): QuotationItem[] {
  return rows
    .filter(({ text }) => text.trim())
    .map(({ id, text, speakerName, speakerRole, questionContext }) => ({
      id,
      text: text.trim(),
      speakerName: speakerName.trim(),
      speakerRole: speakerRole.trim(),
      ...(questionContext && { questionContext }),
    }));
}

/**
 * Compares as JSON, so the order of rows and of fields counts.
 */
function isSame(one: QuotationItem[], other: QuotationItem[]): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}
