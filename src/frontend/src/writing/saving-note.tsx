/*
 * Shows whether the open piece is saved: a quiet status text while things go well, and a button
 * that saves again once saving has failed.
 */
import { Button } from '../lib/ui/button.js';
import { useWriting, useWritingState } from './state/use-writing.js';

const LABELS = { saved: 'Saved', pending: 'Saving…' };

/** Whether the server has all of the piece. */
export function SavingNote() {
  const writing = useWriting();
  const saving = useWritingState((state) => state.saving);
  // Past this branch, just the two states that LABELS has words for are left.
  if (saving === 'failed') {
    return (
      <Button size="small" look="danger" onClick={() => void writing.savePiece()}>
        Not saved · Try again
      </Button>
    );
  }
  return (
    <span role="status" className="mr-2 w-14 text-right text-ink-faint text-xs">
      {LABELS[saving]}
    </span>
  );
}
