/*
 * Offers the two ways to end work in progress: completing it, with optional notes, or blocking it,
 * for which a reason is required. The notes belong to the parent, which keeps them while the work
 * is blocked, whereas the reason is held here; both outcomes go up through onChange.
 */
import { useState } from 'react';
import { useKeptText } from '#lib/forms/use-form.js';
import { NodeButton } from '../../kit/node-button.js';
import { NodeTextArea } from '../../kit/node-text-area.js';
import { useNodeFormName } from '../../kit/use-node-editor.js';
import type { HandoffData } from './handoff-data.js';

type HandoffOutcomeProps = {
  nodeId: string;
  notes: string;
  onChangeNotes: (notes: string) => void;
  onChange: (fields: Partial<HandoffData>) => void;
};

/** Ends work that has been started: it is done, or something is in the way. */
export function HandoffOutcome({ nodeId, notes, onChangeNotes, onChange }: HandoffOutcomeProps) {
  // Read only when the component mounts: notes that exist by then are shown at once, and deleting
  // the text later does not fold the field away.
  const [hasNotesOpen, setHasNotesOpen] = useState(notes !== '');
  const [reason, setReason] = useKeptText(useNodeFormName(nodeId, 'reason'));
  const blockedReason = reason.trim();

  // Notes of nothing but spaces are stored as undefined, so no empty note is shown afterwards.
  function complete(): void {
    const completedAt = new Date().toISOString();
    onChange({ status: 'completed', completedAt, notes: notes.trim() || undefined });
  }

  // Enter gets here even while the button is disabled, hence the check. Clearing the field does
  // not touch blockedReason, which was taken from this render's text.
  function block(): void {
    if (!blockedReason) return;
    setReason('');
    onChange({ status: 'blocked', blockedReason });
  }

  return (
    <div className="flex flex-col gap-2">
      {hasNotesOpen ? (
        <NodeTextArea placeholder="Add notes (optional)..." value={notes} onChange={onChangeNotes} />
      ) : (
        <NodeButton look="quiet" className="-ml-2.5 self-start" onClick={() => setHasNotesOpen(true)}>
          + Add notes...
        </NodeButton>
      )}
      <div className="flex items-center gap-1.5">
        <NodeButton look="filled" onClick={complete}>
          Complete
        </NodeButton>
        <input
          aria-label="Reason..."
          placeholder="Reason..."
          value={reason}
          onChange={(event) => setReason(event.target.value)}
          onKeyDown={(event) => {
            // Keeps typing from reaching key handlers further up in the React tree.
            event.stopPropagation();
            if (event.key === 'Enter') block();
          }}
          className="nodrag nopan h-7 w-0 min-w-0 flex-1 cursor-text select-text rounded-md border border-line-strong bg-ground px-2 text-ink text-xs placeholder:text-ink-faint"
        />
        <NodeButton look="danger" disabled={!blockedReason} onClick={block}>
          Blocked
        </NodeButton>
      </div>
    </div>
  );
}
