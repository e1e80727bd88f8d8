import { ReactFlowProvider } from '@xyflow/react';
import { useLayoutEffect, useState } from 'react';
import { ChatActionsProvider } from './actions/chat-actions.js';
import { CanvasWorkspace } from './canvas-workspace.js';
import { CanvasProvider } from './controller/canvas-context.js';
import { openGraph } from './controller/open-graphs.js';

export type NodeCanvasProps = {
  graphId: string;
  projectId: string;
  onSwitchProject: (projectId: string) => void;
  onDeleteProject: (projectId: string) => void;
  onNavigateToIngestion: () => void;
  flowsSubView: string;
  onFlowsSubViewChange: (subView: string) => void;
};

/** The workspace of one graph. Another graph needs a component of its own: give the graph's id as its key. */
export function NodeCanvas(props: NodeCanvasProps) {
  const [controller] = useState(() => openGraph(props));
  // Before anything else can happen: the graph may be about to close, as it does when nobody looks at it.
  useLayoutEffect(() => controller.hold(), [controller]);
  return (
    <CanvasProvider value={controller}>
      <ChatActionsProvider value={controller.actions}>
        <ReactFlowProvider>
          <CanvasWorkspace {...props} />
        </ReactFlowProvider>
      </ChatActionsProvider>
    </CanvasProvider>
  );
}
