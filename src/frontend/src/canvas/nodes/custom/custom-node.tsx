/*
 * Connects a custom node on the canvas with its definition. The id of the definition is cut from
 * the node's type, the name is looked up in the canvas state, and the definition comes from
 * useCustomNode. All of it goes to CustomNodeRuntime inside the usual shell.
 */
import { CUSTOM_NODE_PREFIX } from '#shared/graph/node-families.js';
import { useCanvas, useCanvasState } from '../../controller/canvas-context.js';
import { NODE_KIND_THEME } from '../../graph/node-themes.js';
import { NodeColumn } from '../kit/node-column.js';
import { NodeShell } from '../kit/node-shell.js';
import type { CanvasNodeProps } from '../node-component.js';
import { CustomNodeRuntime, type RuntimeData } from './custom-node-runtime.js';
import { gatherUpstreamText } from './run/upstream-context.js';
import { useCustomNode } from './use-custom-node.js';

/** A node of a kind that the user has made. */
export function CustomNode({ id, type, data, selected }: CanvasNodeProps<RuntimeData>) {
  const canvas = useCanvas();
  // Cuts by length without checking, so the type has to begin with the prefix.
  const customNodeId = type.slice(CUSTOM_NODE_PREFIX.length);
  // Undefined as long as the list has no entry with this id.
  const name = useCanvasState(
    ({ customNodes }) => customNodes.find((node) => node.id === customNodeId)?.name,
  );
  // The title stands after the spread and so wins over one from the hook. Upstream text is
  // gathered when the function is called, not when the node is drawn.
  return (
    <NodeShell {...{ id, data, selected }} look={NODE_KIND_THEME.tool} minWidth={360} minHeight={180}>
      <NodeColumn>
        <CustomNodeRuntime
          {...{ id, data, selected, customNodeId }}
          {...useCustomNode(customNodeId, name)}
          title={name}
          gatherUpstream={() => gatherUpstreamText(canvas, id)}
          runTurn={canvas.runTurn}
        />
      </NodeColumn>
    </NodeShell>
  );
}
