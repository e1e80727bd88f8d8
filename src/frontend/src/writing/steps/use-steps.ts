import { useEffect, useMemo, useState } from 'react';
import { useKeptText } from '#lib/forms/use-form.js';
import { confirm } from '#lib/window/confirm.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { PieceAnswer } from '#shared/writing/writing-requests.js';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';
import { proposeEarlierDraft } from '../compare/proposals.js';
import { useComparison } from '../compare/use-comparison.js';
import { usePiece, useWriting } from '../state/use-writing.js';
import { useVersion } from '../state/versions.js';
import { askWriting, PIECES } from '../state/writing-requests.js';
import { type ChainStepKey, joinChain, runChainStep } from './chain.js';
import { findRefinement } from './latest-refinement.js';
import { findOutdated } from './outdated-results.js';
import { useReplaceDraft } from './use-replace-draft.js';

export type Panel = 'finalize' | 'factCheck' | 'refinement' | 'history';
export type Steps = ReturnType<typeof useSteps>;

type StepsOptions = {
  onFound: () => void;
  /** There is nothing yet that a draft could be made from. */
  onNeedBrief: () => void;
  /** Where the results stand in place of the text, it comes back. */
  onShowText: () => void;
};

/** The way of the open piece from its brief to the text that can be published, and which results are unfolded. */
export function useSteps({ onFound, onNeedBrief, onShowText }: StepsOptions) {
  const writing = useWriting();
  const [openPanels, setOpenPanels] = useState<ReadonlySet<Panel>>(new Set());
  const comparison = useComparison();
  const replacing = useReplaceDraft();
  const piece = usePiece();
  const { id, draft, factCheckOutput, factCheckedDraft, finalizeOutput } = piece;
  const { version: refinement } = useVersion(id, findRefinement(piece));
  // biome-ignore lint/correctness/useExhaustiveDependencies: whole texts are compared, which no letter of the title should cost
  const outdated = useMemo(
    () => findOutdated(piece, refinement),
    [draft, refinement, factCheckOutput, factCheckedDraft, finalizeOutput],
  );
  const [editorNotes, setEditorNotes] = useKeptText(`editor-notes/${id}`);
  useEffect(() => joinChain(writing, id), [writing, id]);

  function showPanel(panel: Panel, isOpen: boolean): void {
    setOpenPanels(
      (open) => new Set([...open].filter((other) => other !== panel).concat(isOpen ? panel : [])),
    );
  }

  /** Results are long, so that the earlier ones make room. */
  function showFinding(panel: Panel): void {
    setOpenPanels(new Set([panel]));
    onFound();
  }

  async function run(key: ChainStepKey, details?: Record<string, unknown>): Promise<boolean> {
    if (key === 'draft' && !isToldOf(writing.readPiece())) {
      onNeedBrief();
      return false;
    }
    if (key === 'draft' && !(await mayReplace(writing.readPiece()))) return false;
    const isDone = await runChainStep(writing, key, details);
    if (isDone && key === 'factCheck') showFinding('factCheck');
    if (isDone && key === 'finalize') showFinding('finalize');
    return isDone;
  }

  async function refine(): Promise<void> {
    if (!(await run('refine', { editorNotes }))) return;
    // Those for the next pass may be in writing already.
    setEditorNotes((notes) => (notes === editorNotes ? '' : notes));
    showFinding('refinement');
  }

  async function applyFixes(includeSoftFlags: boolean): Promise<void> {
    if (!(await run('applyFixes', { includeSoftFlags }))) return;
    replacing.showMark('fixes', 2500);
    onShowText();
  }

  function closeComparison(): void {
    comparison.show(null);
    onShowText();
  }

  async function applyComparison(): Promise<void> {
    const { proposal } = comparison;
    if (proposal && (await replacing.applyChoice(comparison.choose(), proposal.kind))) closeComparison();
  }

  /** Shows within the present text what going back to an earlier one would change. */
  async function compareWith(entry: RefinerHistoryEntry): Promise<void> {
    const version = await replacing.loadEntry(entry);
    if (version) comparison.show(proposeEarlierDraft(version));
  }

  async function refuseComparison(): Promise<void> {
    const { proposal } = comparison;
    closeComparison();
    if (proposal?.kind === 'final') await replacing.decideOnFinalDraft();
  }

  /** Keeps the draft in the history as it is now. */
  function keepState(label: string): Promise<boolean> {
    return writing.runStep(
      'keepState',
      async ({ id }) => {
        if (!(await writing.saveAll())) throw new Error('Failed to save state');
        const body = { label: label.trim() };
        return (
          await askWriting<PieceAnswer>(`${PIECES}/${id}/checkpoint`, { failure: 'Save State failed', body })
        ).piece;
      },
      { failure: 'Failed to save state' },
    );
  }

  return {
    /** Steps whose results are about another text. */
    outdated,
    /** The latest, with its texts; null until they are there. */
    refinement,
    openPanels,
    showPanel,
    /** Another text, shown within the present one. */
    comparison,
    compareWith,
    closeComparison,
    applyComparison,
    refuseComparison,
    ...replacing,
    showText: onShowText,
    editorNotes,
    setEditorNotes,
    run,
    refine,
    applyFixes,
    keepState,
  };
}

/** A text has work in it, whoever wrote its first version. */
async function mayReplace(piece: WritingPiece | null): Promise<boolean> {
  if (!piece?.draft.trim()) return true;
  return confirm({
    title: 'Write another draft?',
    message: 'It takes the place of the text that is there now. You can take that back afterwards.',
    confirmLabel: 'Write another',
  });
}

function isToldOf(piece: WritingPiece | null): boolean {
  if (!piece) return false;
  const { title, brief, sources, quotationsList, draft } = piece;
  return (
    [title, brief.angleNotes, draft].some((text) => text.trim()) || sources.length + quotationsList.length > 0
  );
}
