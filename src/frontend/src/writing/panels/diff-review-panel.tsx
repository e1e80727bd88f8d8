/*
 * Lets the user go through a revised draft and decide on each change. The hunks are drawn in
 * order, with unchanged text between the change blocks to give them context. Decisions live in the
 * comparison passed in, keyed by hunk id, so the panel only reads them and hands back a new map. A
 * change without an entry in that map is pending.
 */
import { Button } from '#lib/ui/button.js';
import type { Comparison } from '../compare/use-comparison.js';
import type { HunkDecisions } from '../revisions/diff-hunks.js';
import { ChangeBlock } from './change-block.js';

/**
 * In characters, counted before trimming. A stretch of 200 is still printed in full, one of 201 is
 * replaced by its length.
 */
const LONGEST_SHOWN = 200;

/** The revised draft against the current one, change by change. The text beside it shows the same. */
export function DiffReviewPanel({ comparison }: { comparison: Comparison }) {
  const { proposal, hunks, changes, decisions, setDecisions } = comparison;
  // Covers both a missing proposal and one whose revised draft is empty. It has to come before the
  // test for changes, so that the message about identical drafts appears only when there is a
  // draft.
  if (!proposal?.revisedDraft) {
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
  // Pending is what remains after both counts: of 5 changes with 2 accepted and 1 rejected, 2 are
  // pending. Two changes with the same id share one decision and are both counted.
  const accepted = changes.filter(({ id }) => decisions[id] === 'accepted').length;
  const rejected = changes.filter(({ id }) => decisions[id] === 'rejected').length;
  // Builds a whole new map with an entry for each change, so earlier single decisions are
  // overwritten. Reset passes an empty map instead, which makes all of them pending again.
  const decideAll = (decision: HunkDecisions[string]) =>
    setDecisions(Object.fromEntries(changes.map(({ id }) => [id, decision])));
  return (
    <div className="flex flex-col gap-3">
      <p className="text-ink-soft text-sm">
        {accepted} accepted · {rejected} rejected · {changes.length - accepted - rejected} pending (defaults
        to accept)
      </p>
      <div className="flex flex-wrap items-center gap-2">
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
          onClick={() => setDecisions({})}
        >
          Reset
        </Button>
      </div>
      <div className="flex flex-col gap-2 text-sm">
        {hunks.map((hunk, index) => {
          if (hunk.type === 'unchanged')
            // biome-ignore lint/suspicious/noArrayIndexKey: the same words may stand in two places
            return <UnchangedText key={`${hunk.id}/${index}`} text={hunk.text} />;
          // This compares by identity, so the changes must be the same objects as in hunks, not
          // copies. A hunk that differs but is not among the changes draws nothing.
          return (
            changes.includes(hunk) && (
              <ChangeBlock
                // biome-ignore lint/suspicious/noArrayIndexKey: the same change may stand in two places
                key={`${hunk.id}/${index}`}
                hunk={hunk}
                decision={decisions[hunk.id]}
                onDecide={(decision) => setDecisions({ ...decisions, [hunk.id]: decision })}
              />
            )
          );
        })}
      </div>
      <p className="text-ink-faint text-xs">
        Pending changes default to accept. Apply commits all decisions to the draft.
      </p>
    </div>
  );
}

/**
 * Stretches of mere whitespace draw nothing, so neighbouring change blocks are not parted by empty
 * paragraphs.
 */
function UnchangedText({ text }: { text: string }) {
  if (!text.trim()) return null;
  return text.length > LONGEST_SHOWN ? (
    <p className="text-center text-ink-faint text-xs">… {text.length} chars of unchanged text …</p>
  ) : (
    <p className="whitespace-pre-wrap break-words text-ink-faint">{text.trim()}</p>
  );
}
