/*
 * Presents the latest refinement in one of two views: suggestions grouped by type, or a diff with
 * a decision for each change. Which one is shown follows from the comparison in the shared steps
 * object, so the same proposal drives this panel and the text. Changes that no suggestion names
 * are worked out once when the panel mounts. The parent must therefore mount a new panel for a new
 * refinement, or the old ones would stay.
 */
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { Choice } from '#lib/ui/choice.js';
import { TextArea } from '#lib/ui/field.js';
import { countOf } from '#lib/words/count-of.js';
import { formatRecent } from '#lib/words/format-times.js';
import { joinFacts } from '#lib/words/join-facts.js';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';
import { proposeRefinement } from '../compare/proposals.js';
import type { Steps } from '../steps/use-steps.js';
import { AutoChecks } from './auto-checks.js';
import { DiffReviewPanel } from './diff-review-panel.js';
import { ResultPanel } from './result-panel.js';
import { groupSuggestions, type Suggestion } from './suggestion-category.js';
import { SuggestionGroup } from './suggestion-group.js';
import { findUnnamedChanges } from './unnamed-changes.js';

type RefinementPanelProps = {
  refinement: RefinerHistoryEntry;
  steps: Steps;
  isOpen: boolean;
  onToggle: (isOpen: boolean) => void;
};

/**
 * Declared as const so that the values keep their literal types, which the comparison with "diff"
 * in onChange relies on.
 */
const MODES = [
  {
    value: 'suggestions',
    label: 'Suggestions',
    title: 'Show refiner suggestions grouped by type (the default view)',
  },
  {
    value: 'diff',
    label: 'Diff',
    title: 'Show before/after diff with per-change accept/reject controls',
  },
] as const;

/** What the refiner has proposed last: its reasons, and its draft to take as a whole or in parts. */
export function RefinementPanel({ refinement, steps, ...folding }: RefinementPanelProps) {
  const { comparison, mark } = steps;
  // Derived and not kept as state: choosing "Diff" shows the proposal, choosing "Suggestions"
  // clears it with null. If the comparison is closed or replaced elsewhere, this panel returns to
  // the suggestions by itself.
  const isDiff = comparison.proposal?.kind === 'refinement';
  // The comparison may hold another kind of proposal, whose changes must not be counted here.
  const changeCount = isDiff ? comparison.changes.length : 0;
  // Each refinement has a panel of its own.
  const [unnamed] = useState(() => findUnnamedChanges(refinement));
  // The other changes are told only beside the suggestions, the change blocks only beside the
  // diff. The number of suggestions stays in both, even at zero.
  const facts = joinFacts(
    countOf(refinement.result.suggestions?.length ?? 0, 'suggestion'),
    !isDiff && unnamed.length > 0 && countOf(unnamed.length, 'other change'),
    changeCount > 0 && countOf(changeCount, 'change block'),
    formatRecent(refinement.ranAt),
  );
  // The button to apply the whole revision is hidden in the diff, where single decisions take its
  // place.
  return (
    <ResultPanel
      title="Latest Refinement"
      outdatedBy={steps.outdated.has('refine') && 'Refine'}
      facts={facts}
      actions={
        <>
          <Choice
            label="View"
            isLabelHidden
            options={MODES}
            value={isDiff ? 'diff' : 'suggestions'}
            onChange={(mode) => comparison.show(mode === 'diff' ? proposeRefinement(refinement) : null)}
          />
          {!isDiff && (
            <Button
              size="small"
              disabled={mark === 'refinement'}
              title="Replace the editor's draft with the model's revised draft (saved automatically)."
              onClick={() => void steps.applyRevision()}
            >
              {mark === 'refinement' ? 'Applied ✓' : 'Apply Revision'}
            </Button>
          )}
        </>
      }
      {...folding}
    >
      {isDiff ? (
        <DiffReviewPanel comparison={comparison} />
      ) : (
        <Suggestions refinement={refinement} unnamed={unnamed} steps={steps} />
      )}
    </ResultPanel>
  );
}

/**
 * Unmounted while the diff is shown. The notes for the next pass survive that because they are
 * kept in steps, not here.
 */
function Suggestions({
  refinement: { result, autoChecks },
  unnamed,
  steps: { editorNotes, setEditorNotes },
}: Pick<RefinementPanelProps, 'refinement' | 'steps'> & { unnamed: Suggestion[] }) {
  // Each group is a pair of a type and its suggestions. The type is also the React key, so it may
  // occur only once among the groups.
  const groups = groupSuggestions(result.suggestions ?? []);
  // The message that the draft passed clean needs both lists to be empty. A refiner that changed
  // the text without giving a reason still gets the group "other_changes".
  return (
    <>
      {autoChecks && <AutoChecks scorecard={autoChecks} />}
      {result.assessment && <p className="text-ink-soft text-sm">{result.assessment}</p>}
      {groups.length + unnamed.length > 0 ? (
        <div className="flex flex-col gap-1">
          {groups.map(([type, suggestions]) => (
            <SuggestionGroup key={type} type={type} suggestions={suggestions} />
          ))}
          {unnamed.length > 0 && <SuggestionGroup type="other_changes" suggestions={unnamed} />}
        </div>
      ) : (
        <p className="text-ink-soft text-sm">No suggestions returned — the draft passed clean.</p>
      )}
      <TextArea
        label="Editor notes for next pass"
        rows={2}
        placeholder="Specific directives to apply on the next refinement (top priority)"
        value={editorNotes}
        onChange={({ target }) => setEditorNotes(target.value)}
      />
    </>
  );
}
