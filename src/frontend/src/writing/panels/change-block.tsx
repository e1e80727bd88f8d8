/*
 * Shows one change as the current text above the revised text, with buttons to reject or accept
 * it. The block holds no state: a press reports the choice through onDecide, and the new look
 * comes back with the decision prop. Without a decision the change counts as pending and both
 * buttons can be pressed.
 */
import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import type { ChangeHunk, HunkDecisions } from '../revisions/diff-hunks.js';

type Decision = HunkDecisions[string];

type ChangeBlockProps = {
  hunk: ChangeHunk;
  /** Missing while it is pending. */
  decision: Decision | undefined;
  onDecide: (decision: Decision) => void;
};

/**
 * Keyed by the decision, with "pending" standing in for undefined.
 */
const FRAMES = { accepted: 'border-good/60', rejected: 'border-bad/60', pending: 'border-sun/60' };

/** A place in which the revised draft differs, with the choice between both. */
export function ChangeBlock({ hunk: { original, revised }, decision, onDecide }: ChangeBlockProps) {
  // An empty side tells the kind. "old" and "new" make a modification, "old" and "" a deletion, ""
  // and "new" an insertion. The side that is empty is not drawn below.
  const kind = original ? (revised ? 'modification' : 'deletion') : 'insertion';
  // Only the button of the decision already taken is disabled, so a choice can still be switched
  // to the other one, though not back to pending from here.
  return (
    <div className={classNames('rounded-md border bg-panel p-2.5', FRAMES[decision ?? 'pending'])}>
      {original && (
        <div className="mb-2">
          <p className="text-ink-faint text-xs">— Current</p>
          <del className="whitespace-pre-wrap break-words text-ink-soft decoration-bad">{original}</del>
        </div>
      )}
      {revised && (
        <div className="mb-2">
          <p className="text-ink-faint text-xs">+ Revised</p>
          <ins className="whitespace-pre-wrap break-words no-underline">{revised}</ins>
        </div>
      )}
      <div className="flex items-center gap-2">
        <span className="flex-1 text-ink-faint text-xs">{kind}</span>
        <Button
          size="small"
          look="quiet"
          disabled={decision === 'rejected'}
          title="Keep the current text, discard the refiner's change"
          onClick={() => onDecide('rejected')}
        >
          {decision === 'rejected' ? '✗ Rejected' : 'Reject'}
        </Button>
        <Button
          size="small"
          disabled={decision === 'accepted'}
          title="Use the refiner's revised text"
          onClick={() => onDecide('accepted')}
        >
          {decision === 'accepted' ? '✓ Accepted' : 'Accept'}
        </Button>
      </div>
    </div>
  );
}
