/*
 * Shows one suggested change of the profile, with the old and the new value, the reason and the
 * model's confidence, and lets the user approve or reject it. The card does not store the choice:
 * it reports it through onDecide and gets it back as decision, which sets the colours and the
 * pressed button.
 */
import { classNames } from '#lib/ui/class-names.js';
import type { ProfileProposal } from '#shared/profile/profile.js';
import { cutText } from '#shared/texts/cut-text.js';
import { parseMaybeJson } from '#shared/values/parse-maybe-json.js';
import { NodeButton } from '../../kit/node-button.js';
import { isEmptyValue } from '../canonical/record-value.js';
import type { Decision } from './use-proposals.js';

/**
 * Both limits go to cutText through shorten; the proposed value gets more room than the current
 * one.
 */
const CURRENT_LENGTH = 100;
const PROPOSED_LENGTH = 150;

const LOOKS = { approved: 'border-good bg-good/10', rejected: 'border-bad/60 bg-bad/10 opacity-70' };

type ProposalCardProps = {
  proposal: ProfileProposal;
  /**
   * Undefined means undecided: a neutral border, and neither button is pressed.
   */
  decision?: Decision;
  onDecide: (decision: Decision) => void;
};

export function ProposalCard({ proposal, decision, onDecide }: ProposalCardProps) {
  // Confidence is a fraction that is shown as a whole percentage: 0.9 becomes "90%".
  const { sectionLabel, currentValue, proposedValue, rationale, confidence } = proposal;
  // An empty value becomes an empty text, and the "Current" line is then left out.
  const current = isEmptyValue(currentValue) ? '' : shorten(currentValue, CURRENT_LENGTH);
  return (
    <article
      className={classNames(
        'flex flex-col gap-1 break-words rounded-md border p-2 text-ink-soft',
        decision ? LOOKS[decision] : 'border-line-strong',
      )}
    >
      <header className="flex justify-between gap-2 text-ink">
        <h5 className="font-medium">{sectionLabel}</h5>
        <span className="text-ink-faint text-xs">{Math.round(confidence * 100)}%</span>
      </header>
      {current && <p>Current: {current}</p>}
      <p className="text-ink">Proposed: {shorten(proposedValue, PROPOSED_LENGTH)}</p>
      {rationale && <p className="text-xs italic">{rationale}</p>}
      <footer className="flex gap-2">
        <NodeButton aria-pressed={decision === 'approved'} onClick={() => onDecide('approved')}>
          Approve
        </NodeButton>
        <NodeButton aria-pressed={decision === 'rejected'} onClick={() => onDecide('rejected')}>
          Reject
        </NodeButton>
      </footer>
    </article>
  );
}

/**
 * Makes a value of any kind into one line of limited length.
 */
function shorten(value: unknown, length: number): string {
  // Models write lists as JSON in a text.
  const list = parseMaybeJson(value);
  // The text '["boats","looms"]' and a real array of the same words both read "boats, looms".
  if (Array.isArray(list)) return cutText(list.join(', '), length);
  // Works on the value as it came, not on the parsed one, so other JSON in a text stays as
  // written. JSON.stringify gives undefined for undefined, hence the fallback.
  return cutText(typeof value === 'string' ? value : (JSON.stringify(value) ?? ''), length);
}
