import { Puzzle } from 'lucide-react';
import { CustomNodeVisual } from '../canvas/nodes/custom/custom-node-visual.js';
import { useCustomNode } from '../canvas/nodes/custom/use-custom-node.js';
import { createSampleData } from './sample-data.js';

/** How nodes of a kind look, with a result that is made up. Those that are forms alone have no look of their own. */
export function NodePicture({ nodeId }: { nodeId: string }) {
  const { node } = useCustomNode(nodeId);
  return (
    <div inert className="h-48 overflow-hidden border-line border-b bg-ground">
      {node?.component.trim() ? (
        <CustomNodeVisual
          id={`picture-${nodeId}`}
          data={createSampleData(node)}
          selected={false}
          node={node}
          isPreview
        />
      ) : (
        <div className="grid h-full place-items-center text-ink-faint">
          <Puzzle className="size-10" />
        </div>
      )}
    </div>
  );
}
