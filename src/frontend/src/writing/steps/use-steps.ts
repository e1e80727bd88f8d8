import { useEffect, useState } from 'react';
import type { PieceAnswer } from '../../../../shared/writing-requests.js';
import { useKeptText } from '../../lib/forms/use-form.js';
import { usePiece, useWriting } from '../state/use-writing.js';
import { askWriting, PIECES } from '../state/writing-requests.js';
import { type ChainStepKey, joinChain, runChainStep } from './chain.js';

export type Panel = 'finalize' | 'factCheck' | 'refinement' | 'history';
export type Steps = ReturnType<typeof useSteps>;

/** The way of the open piece from its brief to the text that can be published, and which results are unfolded. */
export function useSteps() {
  const writing = useWriting();
  const [openPanels, setOpenPanels] = useState<ReadonlySet<Panel>>(new Set());
  const { id } = usePiece();
  const [editorNotes, setEditorNotes] = useKeptText(`editor-notes/${id}`);
  useEffect(() => joinChain(writing, id), [writing, id]);

  function showPanel(panel: Panel, isOpen: boolean): void {
    setOpenPanels(
      (open) => new Set([...open].filter((other) => other !== panel).concat(isOpen ? panel : [])),
    );
  }

  async function run(key: ChainStepKey, details?: Record<string, unknown>): Promise<boolean> {
    const isDone = await runChainStep(writing, key, details);
    if (isDone && key === 'factCheck') showPanel('factCheck', true);
    if (isDone && key === 'finalize') showPanel('finalize', true);
    return isDone;
  }

  async function refine(): Promise<void> {
    if (!(await run('refine', { editorNotes }))) return;
    // Those for the next pass may be in writing already.
    setEditorNotes((notes) => (notes === editorNotes ? '' : notes));
    showPanel('refinement', true);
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

  return { openPanels, showPanel, editorNotes, setEditorNotes, run, refine, keepState };
}
