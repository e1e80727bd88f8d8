import type { NodeData } from '../../../../shared/graph/graph-records.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { sentMessageWidth, withWidth } from '../streams/message-width.js';

/** Puts a message on its input node, which grows with it. */
export function showMessage(canvas: CanvasOps, inputNodeId: string, message: string, fields: NodeData): void {
  canvas.setNodes((nodes) =>
    nodes.map((node) => {
      if (node.id !== inputNodeId) return node;
      const data = {
        ...node.data,
        userMessage: message,
        timestamp: new Date().toISOString(),
        interactionState: 'processing',
        error: undefined,
        ...fields,
      };
      return withWidth({ ...node, data }, sentMessageWidth(node, message, nodes));
    }),
  );
}
