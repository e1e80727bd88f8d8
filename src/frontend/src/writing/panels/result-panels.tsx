/*
 * Stacks the result panels of the open piece in a fixed order: finalize, fact check, refinement,
 * history. The stored results come from the piece, while the current refinement and the set of
 * open panels come from `steps`, so nothing is kept here between renders.
 */
import { usePiece } from '../state/use-writing.js';
import type { Panel, Steps } from '../steps/use-steps.js';
import { FactCheckPanel } from './fact-check-panel.js';
import { FinalizePanel } from './finalize-panel.js';
import { HistoryPanel } from './history-panel.js';
import { RefinementPanel } from './refinement-panel.js';

/** What the steps have found, each as soon as there is anything. */
export function ResultPanels({ steps }: { steps: Steps }) {
  const { finalizeOutput, factCheckOutput, refinerHistory } = usePiece();
  // Its id is the key below, so another refinement mounts a new panel instead of inheriting the
  // local state of the last one.
  const { refinement } = steps;
  // Ties a panel to its own entry in `openPanels`: `folding('history')` reads and changes
  // 'history' and leaves the others as they are.
  const folding = (panel: Panel) => ({
    isOpen: steps.openPanels.has(panel),
    onToggle: (isOpen: boolean) => steps.showPanel(panel, isOpen),
  });
  return (
    <div className="-mt-4 flex flex-col">
      {finalizeOutput && <FinalizePanel output={finalizeOutput} steps={steps} {...folding('finalize')} />}
      {factCheckOutput && <FactCheckPanel output={factCheckOutput} steps={steps} {...folding('factCheck')} />}
      {refinement && (
        <RefinementPanel
          key={refinement.id}
          refinement={refinement}
          steps={steps}
          {...folding('refinement')}
        />
      )}
      {refinerHistory.length > 0 && (
        <HistoryPanel entries={refinerHistory} steps={steps} {...folding('history')} />
      )}
    </div>
  );
}
