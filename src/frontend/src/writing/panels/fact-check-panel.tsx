/*
 * Presents the result of a fact check: a summary line, warnings, and the claims in two lanes, one
 * for the sources and one for the web. When the summary counts any flags, FixBar adds the controls
 * that apply or revert corrections. Those run through the shared steps object, and the running
 * state and the snapshot are read from the writing state. A press on a claim uses steps.showText
 * to bring the draft into view.
 */
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { Captioned } from '#lib/ui/captioned.js';
import { Checkbox } from '#lib/ui/checkbox.js';
import { formatRecent } from '#lib/words/format-times.js';
import { joinFacts } from '#lib/words/join-facts.js';
import { collectFixes } from '#shared/writing/fact-check-fixes.js';
import type { FactCheckFinding, FactCheckOutput, FactCheckSummary } from '#shared/writing/writing-steps.js';
import { useIsRunning, usePiece } from '../state/use-writing.js';
import type { Steps } from '../steps/use-steps.js';
import { ClaimRow } from './claim-row.js';
import { ResultPanel } from './result-panel.js';

type FactCheckPanelProps = {
  output: FactCheckOutput;
  steps: Steps;
  isOpen: boolean;
  onToggle: (isOpen: boolean) => void;
};

/**
 * The rest, isOpen and onToggle, goes to ResultPanel unchanged, so the parent decides whether the
 * panel is folded.
 */
export function FactCheckPanel({ output, steps, ...folding }: FactCheckPanelProps) {
  // An output without missedClaims is treated as one where no correction failed.
  const { findings, summary, ranAt, fixesAppliedAt, missedClaims = [] } = output;
  const { scopeClaims, statClaims } = findings;
  // With both lanes empty, the message that no claims were found appears only without a note. A
  // note is shown as a warning instead, and describeSummary then says "not checked".
  return (
    <ResultPanel
      title="Fact Check"
      outdatedBy={steps.outdated.has('factCheck') && 'Check'}
      facts={joinFacts(describeSummary(summary), fixesAppliedAt && 'fixes applied', formatRecent(ranAt))}
      actions={summary.hardFlags + summary.softFlags > 0 && <FixBar output={output} steps={steps} />}
      {...folding}
    >
      {summary.note && <p className="text-sm text-sun">⚠ {summary.note}</p>}
      {missedClaims.length > 0 && (
        <p className="text-sm text-sun">
          ⚠ Not corrected: {missedClaims.map((claim) => `“${claim}”`).join(', ')}. The passage could not be
          found or changed by itself. Correct it by hand.
        </p>
      )}
      <Lane
        title="Lane 1 — Scope claims (graded against your sources)"
        lane="source"
        claims={scopeClaims}
        onShowText={steps.showText}
      />
      <Lane
        title="Lane 2 — Stat / external claims (graded against web search)"
        lane="web"
        claims={statClaims}
        onShowText={steps.showText}
      />
      {scopeClaims.length + statClaims.length === 0 && !summary.note && (
        <p className="text-ink-soft text-sm">
          The fact-check pass found no factual claims to verify in this draft. (Likely a piece composed mostly
          of opinion / rhetorical content, or genuinely too short to contain verifiable claims.)
        </p>
      )}
    </ResultPanel>
  );
}

function describeSummary({
  hardFlags,
  softFlags,
  scopeSupported,
  webVerified,
  note,
}: FactCheckSummary): string {
  // Claims upheld by the sources and by the web are told as one number: 3 and 2 give "5 verified".
  const verified = scopeSupported + webVerified;
  const parts = joinFacts(
    hardFlags > 0 && `${hardFlags} contradicted`,
    softFlags > 0 && `${softFlags} soft flag${softFlags === 1 ? '' : 's'}`,
    verified > 0 && `${verified} verified`,
  );
  // The counts win over the note, so "not checked" appears only when all of them are zero.
  return parts || (note ? 'not checked' : 'no claims found');
}

type LaneProps = {
  title: string;
  lane: 'source' | 'web';
  claims: FactCheckFinding[];
  onShowText: () => void;
};

/**
 * An empty lane is left out together with its title.
 */
function Lane({ title, lane, claims, onShowText }: LaneProps) {
  if (claims.length === 0) return null;
  return (
    <Captioned title={title}>
      <ul>
        {claims.map((finding, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a list that never changes, in which claims may repeat
          <ClaimRow key={index} finding={finding} lane={lane} onShowText={onShowText} />
        ))}
      </ul>
    </Captioned>
  );
}

/**
 * The label, the checkbox and the disabled state all follow from the fixes collected out of the
 * findings, not from the counts in the summary. The bar can therefore be shown with nothing to
 * apply, and its button is then disabled.
 */
function FixBar({ output, steps }: { output: FactCheckOutput; steps: Steps }) {
  const { findings, fixesAppliedCount = 0, missedClaims = [] } = output;
  const hardCount = collectFixes(findings, false).length;
  // The second call collects hard and soft fixes together, so the hard ones are taken off. With 2
  // from the first call and 5 from the second, 3 are soft. The button says "Apply 2 Fixes", and
  // "Apply 5 Fixes" once the box is ticked.
  const softCount = collectFixes(findings, true).length - hardCount;
  // A blank snapshot means there is no earlier draft to go back to, so the revert button is
  // hidden.
  const canRevert = usePiece().factCheckSnapshot.trim() !== '';
  // Soft fixes are left out until the user asks for them. The choice is lost when the bar
  // unmounts.
  const [withSoftFlags, setWithSoftFlags] = useState(false);
  const isApplying = useIsRunning('applyFixes');
  const isReverting = useIsRunning('revertFixes');
  const count = hardCount + (withSoftFlags ? softCount : 0);
  // Missed claims are part of the total: 3 applied and 2 missed read "Applied 3 of 5".
  const applied =
    missedClaims.length > 0
      ? `Applied ${fixesAppliedCount} of ${fixesAppliedCount + missedClaims.length}`
      : 'Applied ✓';
  // The mark says which action was done last, so the count comes back as soon as the mark is
  // something other than "fixes".
  const label = steps.mark === 'fixes' ? applied : `Apply ${count} Fix${count === 1 ? '' : 'es'}`;
  return (
    <>
      <Button
        size="small"
        isBusy={isApplying}
        disabled={count === 0}
        title="Apply suggested corrections to the draft. Hard flags (contradicted claims) are always included; soft flags require the toggle below. Snapshots the pre-fix draft for revert."
        onClick={() => void steps.applyFixes(withSoftFlags)}
      >
        {isApplying ? 'Applying…' : label}
      </Button>
      {softCount > 0 && (
        <Checkbox
          label={`Include ${softCount} soft flag${softCount === 1 ? '' : 's'} (softening rewrites for silent / inconclusive claims)`}
          isChecked={withSoftFlags}
          onChange={setWithSoftFlags}
        />
      )}
      {canRevert && (
        <Button
          size="small"
          look="quiet"
          isBusy={isReverting}
          title="Revert the draft to its state right before apply-fixes ran. The fact-check findings stay; only the draft text rolls back."
          onClick={() => void steps.run('revertFixes')}
        >
          {isReverting ? 'Reverting…' : 'Revert fixes'}
        </Button>
      )}
    </>
  );
}
