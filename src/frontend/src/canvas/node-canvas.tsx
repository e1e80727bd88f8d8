import { ReactFlowProvider } from '@xyflow/react';
import { CanvasWorkspace } from './canvas-workspace.js';
import { GraphScope } from './controller/graph-scope.js';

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
  return (
    <GraphScope graphId={props.graphId} projectId={props.projectId}>
      <ReactFlowProvider>
        <CanvasWorkspace {...props} />
      </ReactFlowProvider>
    </GraphScope>
  );
}
