import { StrictMode, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { refuseDroppedFiles } from '#lib/files/refuse-dropped-files.js';
import { watchFields } from '#lib/forms/watch-fields.js';
import { Announcements } from '#lib/ui/announcements.js';
import { ConfirmDialog } from '#lib/ui/confirm-dialog.js';
import { ToastList } from '#lib/ui/toast-list.js';
import { TooltipArea } from '#lib/ui/tooltip.js';
import { useNavigation } from '#lib/window/navigation.js';
import { ChatView } from '../../chat/chat-view.js';
import { openGraph } from '../controller/open-graphs.js';
import { NodeCanvas } from '../node-canvas.js';
import '../../theme.css';

// On a busy machine a notice would be gone again before a test looks for it.
window.shortestMessageMs = 3_600_000;
refuseDroppedFiles();
watchFields();

const address = new URLSearchParams(location.search);
const graph = { graphId: address.get('graph') ?? '', projectId: 'test-project' };
if (address.has('node')) useNavigation.setState({ initialNodeIds: address.getAll('node') });

/**
 * The canvas alone, or the chat in its place, for tests and for trying nodes out. The address names the graph, and the node
 * to which a link has led, if any: `?graph=trip&node=first`.
 */
function CanvasPage() {
  // Tests change the graph through the same interface as submitters do.
  Object.assign(window, { openGraph: () => openGraph(graph) });
  const [isOpen, setIsOpen] = useState(true);
  const [subView, setSubView] = useState('flows');
  return (
    <TooltipArea>
      <div className="flex h-full flex-col">
        <button type="button" onClick={() => setIsOpen(!isOpen)}>
          {isOpen ? 'Leave the canvas' : 'Come back'}
        </button>
        <div className="min-h-0 flex-1">
          {isOpen && subView === 'chat' && (
            <ChatView {...graph} onSwitchProject={() => {}} onSwitchToFlows={() => setSubView('flows')} />
          )}
          {isOpen && subView === 'flows' && (
            <NodeCanvas
              {...graph}
              onSwitchProject={() => {}}
              onDeleteProject={() => {}}
              onNavigateToIngestion={() => {}}
              flowsSubView={subView}
              onFlowsSubViewChange={setSubView}
            />
          )}
        </div>
      </div>
      <ConfirmDialog />
      <ToastList />
      <Announcements />
    </TooltipArea>
  );
}

createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <CanvasPage />
  </StrictMode>,
);
