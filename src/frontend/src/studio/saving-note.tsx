/*
 * Shows the studio's saving state as a quiet label, or, after a failed save, as a button that
 * saves again.
 */
import { Button } from '../lib/ui/button.js';
import { useStudio, useStudioState } from './state/use-studio.js';

/**
 * No entry for 'failed', which returns the button before this is read.
 */
const LABELS = { saved: 'Saved', pending: 'Saving…' };

/** Whether the server has all of the piece. */
export function SavingNote() {
  const studio = useStudio();
  const saving = useStudioState((state) => state.saving);
  if (saving === 'failed') {
    return (
      <Button size="small" look="danger" onClick={() => void studio.savePiece()}>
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
