import { StrictMode, useCallback, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { useConfirm } from '../../app/confirm-dialog.js';
import { type ShowToast, useToasts } from '../../app/use-toasts.js';
import { ToastList } from '../../lib/ui/toast-list.js';
import { TooltipArea } from '../../lib/ui/tooltip.js';
import { openGraph } from '../controller/open-graphs.js';
import { NodeCanvas } from '../node-canvas.js';
import '../../theme.css';

const HOUR_MS = 3_600_000;

const graph = {
  graphId: new URLSearchParams(location.search).get('graph') ?? '',
  projectId: 'test-project',
};

/** The canvas alone, for tests and for trying nodes out. The address names the graph: `?graph=trip`. */
function CanvasPage() {
  const { toasts, showToast: showBriefly, removeToast } = useToasts();
  // On a busy machine a notice would be gone again before a test looks for it.
  const showToast: ShowToast = useCallback(
    (message, _durationMs, type) => showBriefly(message, HOUR_MS, type),
    [showBriefly],
  );
  // Tests change the graph through the same interface as submitters do.
  Object.assign(window, { openGraph: () => openGraph({ ...graph, showToast }) });
  const confirm = useConfirm();
  const [isOpen, setIsOpen] = useState(true);
  return (
    <TooltipArea>
      <div className="flex h-full flex-col">
        {confirm.dialog}
        <button type="button" onClick={() => setIsOpen(!isOpen)}>
          {isOpen ? 'Leave the canvas' : 'Come back'}
        </button>
        <div className="min-h-0 flex-1">
          {isOpen && (
            <NodeCanvas
              {...graph}
              onSwitchProject={() => {}}
              onDeleteProject={() => {}}
              onNavigateToIngestion={() => {}}
              showToast={showToast}
              flowsSubView="flows"
              onFlowsSubViewChange={() => {}}
            />
          )}
        </div>
      </div>
      <ToastList toasts={toasts} removeToast={removeToast} />
    </TooltipArea>
  );
}

createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <CanvasPage />
  </StrictMode>,
);
