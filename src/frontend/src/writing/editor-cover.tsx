import { EditingSign } from '#lib/sun/editing-sign.js';
import { LoadingState } from '#lib/ui/states.js';
import { usePiece } from './state/use-writing.js';

/** Lies over the draft while Lumora writes in it. */
export function AssistantCover() {
  return (
    <EditingSign>
      A checkpoint of your current draft is saved automatically; you can roll back from Revision History if
      you want to.
    </EditingSign>
  );
}

/** The same while a step gives the piece another draft. */
export function RewritingCover() {
  const hasDraft = usePiece().draft.trim() !== '';
  return (
    <div className="rounded-lg border border-line bg-panel">
      <LoadingState
        label={
          hasDraft
            ? 'A new draft is being written. The present one stays in the history.'
            : 'The first draft is being written.'
        }
      />
    </div>
  );
}
