import { STORAGE_KEYS } from '../../lib/storage.js';
import { useDrawerHeight } from '../../lib/ui/use-drawer-height.js';
import { usePiece } from '../state/use-writing.js';
import { entryKey } from '../steps/history-entries.js';
import { findRefinement } from '../steps/latest-refinement.js';
import { useReplaceDraft } from '../steps/use-replace-draft.js';
import type { Panel, Steps } from '../steps/use-steps.js';
import { FactCheckPanel } from './fact-check-panel.js';
import { FinalizePanel } from './finalize-panel.js';
import { HistoryPanel } from './history-panel.js';
import { RefinementPanel } from './refinement-panel.js';

/** What the steps have found, each as soon as there is anything. */
export function ResultPanels({ steps }: { steps: Steps }) {
  const piece = usePiece();
  const { mark, showMark, ...draft } = useReplaceDraft();
  const refinement = findRefinement(piece);
  const { refinerHistory } = piece;
  const folding = (panel: Panel) => ({
    isOpen: steps.openPanels.has(panel),
    onToggle: (isOpen: boolean) => steps.showPanel(panel, isOpen),
  });
  const applyFixes = async (includeSoftFlags: boolean) => {
    if (await steps.run('applyFixes', { includeSoftFlags })) showMark('fixes', 2500);
  };
  const { height, edgeProps } = useDrawerHeight({
    storageKey: STORAGE_KEYS.writingResultsHeight,
    label: 'Height of the results',
  });
  return (
    // The text keeps at least half of the room.
    <div className="flex max-h-1/2 shrink-0 flex-col bg-panel">
      {steps.openPanels.size > 0 && (
        <div {...edgeProps} className="h-1 shrink-0 cursor-ns-resize touch-none bg-line hover:bg-sun" />
      )}
      <div className="min-h-0 overflow-y-auto" style={{ maxHeight: height }}>
        {piece.finalizeOutput && (
          <FinalizePanel
            output={piece.finalizeOutput}
            isApplied={mark === 'final'}
            onApply={() => void draft.applyFinalDraft()}
            {...folding('finalize')}
          />
        )}
        {piece.factCheckOutput && (
          <FactCheckPanel
            piece={piece}
            areFixesApplied={mark === 'fixes'}
            onApplyFixes={(includeSoftFlags) => void applyFixes(includeSoftFlags)}
            onRevertFixes={() => void steps.run('revertFixes')}
            {...folding('factCheck')}
          />
        )}
        {refinement && (
          <RefinementPanel
            key={entryKey(refinement, 0)}
            draft={piece.draft}
            refinement={refinement}
            editorNotes={steps.editorNotes}
            onEditorNotes={steps.setEditorNotes}
            isApplied={mark === 'revision'}
            onApplyRevision={() => void draft.applyRevision()}
            onApplyChoice={(text) => void draft.applyChoice(text)}
            {...folding('refinement')}
          />
        )}
        {refinerHistory.length > 0 && (
          <HistoryPanel
            entries={refinerHistory}
            restoredKey={mark}
            onRollBack={(entry, position) => void draft.rollBack(entry, position)}
            {...folding('history')}
          />
        )}
      </div>
    </div>
  );
}
