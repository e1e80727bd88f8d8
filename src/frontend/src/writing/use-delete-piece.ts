/*
 * Deletes a piece once the user has agreed in a dialog, with the deletion run as the dialog's own
 * work. Only when confirm answers true is the function that restores it handed on.
 */
import { confirm } from '#lib/window/confirm.js';
import { tellDeleted } from '#lib/window/offer-undo.js';
import { useWriting } from './state/use-writing.js';

/** Asks first, and can bring the piece back for a moment afterwards. */
export function useDeletePiece() {
  const writing = useWriting();
  return async ({ id, title }: { id: string; title: string }) => {
    // Set inside work, because confirm answers only whether it happened.
    let bringBack = async () => {};
    const isDeleted = await confirm({
      title: `Delete “${title.trim() || 'Untitled'}”?`,
      message: 'Its text, its sources and its revision history go with it.',
      confirmLabel: 'Delete',
      isDestructive: true,
      work: async () => {
        bringBack = await writing.deletePiece(id);
      },
    });
    if (isDeleted) tellDeleted(title, bringBack);
  };
}
