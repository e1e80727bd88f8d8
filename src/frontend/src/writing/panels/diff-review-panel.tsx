import { Button } from '../../lib/ui/button.js';
import type { ChangeHunk, DiffHunk, HunkDecisions } from '../revisions/diff-hunks.js';
import { ChangeBlock } from './change-block.js';

const LONGEST_SHOWN = 200;

type DiffReviewPanelProps = {
  hunks: DiffHunk[];
  decisions: HunkDecisions;
  onDecide: (decisions: HunkDecisions) => void;
  isApplied: boolean;
  onApply: () => void;
};

/** The revised draft against the current one, change by change. */
export function DiffReviewPanel({ hunks, decisions, onDecide, isApplied, onApply }: DiffReviewPanelProps) {
  const changes = hunks.filter((hunk): hunk is ChangeHunk => hunk.type === 'change');
  if (hunks.length === 0) {
    return (
      <p className="text-ink-soft text-sm">
        No diff to show — there's no revised draft yet, or the revised draft is identical to the current
        draft.
      </p>
    );
  }
  if (changes.length === 0) {
    return (
      <p className="text-ink-soft text-sm">
        No changes — the refiner's revised draft is byte-identical to the current draft. (This can happen when
        the refiner returned suggestions but no actual revisions, or when deterministic post-processing
        reverted all changes.)
      </p>
    );
  }
  const accepted = changes.filter(({ id }) => decisions[id] === 'accepted').length;
  const rejected = changes.filter(({ id }) => decisions[id] === 'rejected').length;
  const decideAll = (decision: HunkDecisions[string]) =>
    onDecide(Object.fromEntries(changes.map(({ id }) => [id, decision])));
  return (
    <div className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center gap-2">
        <p className="min-w-0 flex-1 text-ink-soft text-sm">
          {accepted} accepted · {rejected} rejected · {changes.length - accepted - rejected} pending (defaults
          to accept)
        </p>
        <Button
          size="small"
          title="Mark all change blocks as accepted (use the refiner's revised text everywhere)"
          onClick={() => decideAll('accepted')}
        >
          Accept All
        </Button>
        <Button
          size="small"
          title="Mark all change blocks as rejected (keep your current draft text everywhere)"
          onClick={() => decideAll('rejected')}
        >
          Reject All
        </Button>
        <Button
          size="small"
          look="quiet"
          title="Clear all decisions back to pending (defaults to accept)"
          onClick={() => onDecide({})}
        >
          Reset
        </Button>
      </div>
      <div className="flex max-h-[33vh] flex-col gap-2 overflow-y-auto rounded-md border border-line bg-ground p-3 text-sm">
        {hunks.map((hunk, index) =>
          hunk.type === 'unchanged' ? (
            <UnchangedText key={hunk.id} text={hunk.text} />
          ) : (
            <ChangeBlock
              // biome-ignore lint/suspicious/noArrayIndexKey: the same change may stand in two places
              key={`${hunk.id}/${index}`}
              hunk={hunk}
              decision={decisions[hunk.id]}
              onDecide={(decision) => onDecide({ ...decisions, [hunk.id]: decision })}
            />
          ),
        )}
      </div>
      <div className="flex flex-wrap items-center justify-between gap-3">
        <p className="text-ink-faint text-xs">
          Pending changes default to accept. Apply commits all decisions to the draft.
        </p>
        <Button size="small" disabled={isApplied} onClick={onApply}>
          {isApplied ? 'Applied ✓' : 'Apply Selected Changes'}
        </Button>
      </div>
    </div>
  );
}

function UnchangedText({ text }: { text: string }) {
  return text.length > LONGEST_SHOWN ? (
    <p className="text-center text-ink-faint text-xs">… {text.length} chars of unchanged text …</p>
  ) : (
    <p className="whitespace-pre-wrap break-words text-ink-faint">{text}</p>
  );
}
