import { useMemo, useState } from 'react';
import type { RefinerHistoryEntry } from '../../../../shared/writing-steps.js';
import { formatClock } from '../../lib/format-times.js';
import { Button } from '../../lib/ui/button.js';
import { Choice } from '../../lib/ui/choice.js';
import { TextArea } from '../../lib/ui/field.js';
import { applyHunkDecisions, buildDiffHunks, type HunkDecisions } from '../revisions/diff-hunks.js';
import { useWriting } from '../state/use-writing.js';
import { reviseDraft } from '../steps/latest-refinement.js';
import { AutoChecks } from './auto-checks.js';
import { DiffReviewPanel } from './diff-review-panel.js';
import { ResultPanel } from './result-panel.js';
import { groupSuggestions } from './suggestion-category.js';
import { SuggestionGroup } from './suggestion-group.js';

type RefinementPanelProps = {
  draft: string;
  refinement: RefinerHistoryEntry;
  editorNotes: string;
  onEditorNotes: (notes: string) => void;
  isApplied: boolean;
  onApplyRevision: () => void;
  onApplyChoice: (draft: string) => void;
  isOpen: boolean;
  onToggle: (isOpen: boolean) => void;
};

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

type Mode = (typeof MODES)[number]['value'];

/** What the refiner has proposed last: its reasons, and its draft to take as a whole or in parts. */
export function RefinementPanel(props: RefinementPanelProps) {
  const { draft, refinement, isApplied, onApplyRevision, onApplyChoice, isOpen, onToggle } = props;
  const { editor } = useWriting();
  const [mode, setMode] = useState<Mode>('suggestions');
  const [decisions, setDecisions] = useState<HunkDecisions>({});
  const isDiff = mode === 'diff';
  const hunks = useMemo(() => {
    const { inputDraft, result } = refinement;
    const revision = { inputDraft, revisedDraft: result.revisedDraft };
    const revised = isDiff ? reviseDraft(draft, revision, editor.rewrite) : '';
    return revised ? buildDiffHunks(draft, revised) : [];
  }, [isDiff, draft, refinement, editor]);

  const changeCount = hunks.filter(({ type }) => type === 'change').length;
  const applyChoice = () => onApplyChoice(applyHunkDecisions(hunks, decisions));
  const facts = [
    `${refinement.result.suggestions?.length ?? 0} suggestions`,
    changeCount > 0 && `${changeCount} change block${changeCount === 1 ? '' : 's'}`,
    formatClock(refinement.ranAt),
  ];
  return (
    <ResultPanel
      title="Latest Refinement"
      facts={`· ${facts.filter(Boolean).join(' · ')}`}
      isOpen={isOpen}
      onToggle={onToggle}
      actions={
        <>
          <Choice label="View" isLabelHidden options={MODES} value={mode} onChange={setMode} />
          <Button
            size="small"
            disabled={isApplied || (isDiff && changeCount === 0)}
            title={
              isDiff
                ? 'Apply your per-change accept/reject decisions to the draft. Pending (untouched) changes default to accept.'
                : "Replace the editor's draft with the model's revised draft (saved automatically)."
            }
            onClick={isDiff ? applyChoice : onApplyRevision}
          >
            {isApplied ? 'Applied ✓' : isDiff ? 'Apply Selected Changes' : 'Apply Revision'}
          </Button>
        </>
      }
    >
      {isDiff ? (
        <DiffReviewPanel
          hunks={hunks}
          decisions={decisions}
          onDecide={setDecisions}
          isApplied={isApplied}
          onApply={applyChoice}
        />
      ) : (
        <Suggestions {...props} />
      )}
    </ResultPanel>
  );
}

function Suggestions({ refinement, editorNotes, onEditorNotes }: RefinementPanelProps) {
  const { result, autoChecks } = refinement;
  const groups = groupSuggestions(result.suggestions ?? []);
  return (
    <>
      {autoChecks && <AutoChecks scorecard={autoChecks} />}
      {result.assessment && <p className="max-w-prose text-ink-soft text-sm">{result.assessment}</p>}
      {groups.length > 0 ? (
        <div className="flex flex-col gap-1">
          {groups.map(([type, suggestions]) => (
            <SuggestionGroup key={type} type={type} suggestions={suggestions} />
          ))}
        </div>
      ) : (
        <p className="text-ink-soft text-sm">No suggestions returned — the draft passed clean.</p>
      )}
      <TextArea
        label="Editor notes for next pass"
        rows={2}
        placeholder="Specific directives to apply on the next refinement (top priority)"
        value={editorNotes}
        onChange={({ target }) => onEditorNotes(target.value)}
      />
    </>
  );
}
