import type { NodeData } from '#shared/graph/graph-records.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { withTalkWidth } from '../layout/node-size.js';
import { findAuthor } from '../streams/message-author.js';

/** Puts a message on its input node. */
export function showMessage(canvas: CanvasOps, inputNodeId: string, message: string, fields: NodeData): void {
  canvas.setNodes((nodes) =>
    nodes.map((node) => {
      if (node.id !== inputNodeId) return node;
      const data = {
        ...node.data,
        userMessage: message,
        source: findAuthor(node, message),
        timestamp: new Date().toISOString(),
        interactionState: 'processing',
        error: undefined,
        ...fields,
      };
      return withTalkWidth({ ...node, data });
    }),
  );
}
