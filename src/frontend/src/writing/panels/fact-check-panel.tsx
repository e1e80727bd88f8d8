import { useState } from 'react';
import type { WritingPiece } from '../../../../shared/writing.js';
import type { FactCheckFinding, FactCheckSummary } from '../../../../shared/writing-steps.js';
import { formatClock } from '../../lib/format-times.js';
import { Button } from '../../lib/ui/button.js';
import { Captioned } from '../../lib/ui/captioned.js';
import { Checkbox } from '../../lib/ui/checkbox.js';
import { useIsRunning } from '../state/use-writing.js';
import { ClaimRow } from './claim-row.js';
import { ResultPanel } from './result-panel.js';

type FactCheckPanelProps = {
  piece: WritingPiece;
  areFixesApplied: boolean;
  onApplyFixes: (includeSoftFlags: boolean) => void;
  onRevertFixes: () => void;
  isOpen: boolean;
  onToggle: (isOpen: boolean) => void;
};

export function FactCheckPanel({
  piece,
  areFixesApplied,
  onApplyFixes,
  onRevertFixes,
  ...panel
}: FactCheckPanelProps) {
  const { findings, summary, ranAt, fixesAppliedAt } = piece.factCheckOutput!;
  const { scopeClaims, statClaims } = findings;
  const facts = [describeSummary(summary), fixesAppliedAt && 'fixes applied', formatClock(ranAt)];
  return (
    <ResultPanel
      title="Fact Check"
      facts={`· ${facts.filter(Boolean).join(' · ')}`}
      bar={
        summary.hardFlags + summary.softFlags > 0 && (
          <FixBar
            summary={summary}
            canRevert={Boolean(piece.factCheckSnapshot.trim())}
            isApplied={areFixesApplied}
            onApply={onApplyFixes}
            onRevert={onRevertFixes}
          />
        )
      }
      {...panel}
    >
      {summary.note && <p className="text-sm text-sun">⚠ {summary.note}</p>}
      <Lane title="Lane 1 — Scope claims (graded against your sources)" lane="source" claims={scopeClaims} />
      <Lane
        title="Lane 2 — Stat / external claims (graded against web search)"
        lane="web"
        claims={statClaims}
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
  const verified = scopeSupported + webVerified;
  const parts = [
    hardFlags > 0 && `${hardFlags} contradicted`,
    softFlags > 0 && `${softFlags} soft flag${softFlags === 1 ? '' : 's'}`,
    verified > 0 && `${verified} verified`,
  ];
  return parts.filter(Boolean).join(' · ') || (note ? 'not checked' : 'no claims found');
}

function Lane({
  title,
  lane,
  claims,
}: {
  title: string;
  lane: 'source' | 'web';
  claims: FactCheckFinding[];
}) {
  if (claims.length === 0) return null;
  return (
    <Captioned title={title}>
      <ul>
        {claims.map((finding, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a list that never changes, in which claims may repeat
          <ClaimRow key={index} finding={finding} lane={lane} />
        ))}
      </ul>
    </Captioned>
  );
}

type FixBarProps = {
  summary: FactCheckSummary;
  canRevert: boolean;
  isApplied: boolean;
  onApply: (includeSoftFlags: boolean) => void;
  onRevert: () => void;
};

function FixBar({ summary: { hardFlags, softFlags }, canRevert, isApplied, onApply, onRevert }: FixBarProps) {
  const [withSoftFlags, setWithSoftFlags] = useState(false);
  const isApplying = useIsRunning('applyFixes');
  const isReverting = useIsRunning('revertFixes');
  const count = hardFlags + (withSoftFlags ? softFlags : 0);
  const label = isApplied ? 'Applied ✓' : `Apply ${count} Fix${count === 1 ? '' : 'es'}`;
  return (
    <>
      <Button
        size="small"
        isBusy={isApplying}
        disabled={count === 0}
        title="Apply suggested corrections to the draft. Hard flags (contradicted claims) are always included; soft flags require the toggle below. Snapshots the pre-fix draft for revert."
        onClick={() => onApply(withSoftFlags)}
      >
        {isApplying ? 'Applying…' : label}
      </Button>
      {softFlags > 0 && (
        <Checkbox
          label={`Include ${softFlags} soft flag${softFlags === 1 ? '' : 's'} (softening rewrites for silent / inconclusive claims)`}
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
          onClick={onRevert}
        >
          {isReverting ? 'Reverting…' : 'Revert fixes'}
        </Button>
      )}
    </>
  );
}
