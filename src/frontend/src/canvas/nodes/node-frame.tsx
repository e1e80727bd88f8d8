import type { NodeProps, NodeTypes } from '@xyflow/react';
import { memo } from 'react';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { CUSTOM_NODE_PREFIX } from '#shared/graph/node-families.js';
import { useCanvas, useCanvasState } from '../controller/canvas-context.js';
import { NodeBoundary } from './node-boundary.js';
import type { NodeFamily } from './node-component.js';
import { NodeOutline } from './node-outline.js';
import { PlainNode } from './plain-node.js';

/** Makes node components fit for the canvas widget: none can break the canvas, and far-away ones cost nothing. */
export function frameNodes(components: NodeFamily): NodeTypes {
  const framed = Object.entries(components).map(([type, Component]) => [type, frame(Component)]);
  return {
    ...Object.fromEntries(framed),
    default: frameUnlisted(components[CUSTOM_NODE_PREFIX] ?? PlainNode),
  };
}

function frame(Component: NodeFamily[string]) {
  // The widget draws a node anew with every step of a drag; its content does not change by that.
  const Content = memo(Component);
  return function FramedNode({ id, type, data, selected }: NodeProps<CanvasNode>) {
    const isOutlined = useCanvasState(({ outlinedNodes }) => outlinedNodes.has(id));
    const Drawing = isOutlined ? NodeOutline : Content;
    return (
      <NodeBoundary label={data.label}>
        <Drawing id={id} type={type} data={data} selected={selected} />
      </NodeBoundary>
    );
  };
}

/** The widget gives all types that it does not know the name "default"; the graph knows the real one. */
function frameUnlisted(CustomNode: NodeFamily[string]) {
  const FramedCustomNode = frame(CustomNode);
  const FramedPlainNode = frame(PlainNode);
  return function UnlistedNode(props: NodeProps<CanvasNode>) {
    const type = useCanvas().getNode(props.id)?.type ?? 'default';
    const Framed = type.startsWith(CUSTOM_NODE_PREFIX) ? FramedCustomNode : FramedPlainNode;
    return <Framed {...props} type={type} />;
  };
}
