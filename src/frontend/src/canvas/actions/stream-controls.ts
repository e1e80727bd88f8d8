import type { CanvasNode } from '#shared/graph/graph-records.js';
import { randomId } from '#shared/graph/random-id.js';
import { ownValue } from '#shared/values/unknown-values.js';
import type { CanvasOps, Point } from '../controller/canvas-ops.js';
import { textIn } from '../graph/node-fields.js';
import { INPUT_NODE_SIZE } from '../layout/node-size.js';
import { placeBeside } from '../layout/place-in-talk.js';
import { findAuthor, noteForwarded } from '../streams/message-author.js';
import { isConversation } from '../transcripts/conversation-chains.js';
import { _rtAbortMap } from './abort-map.js';
import type { ChatActions } from './chat-actions.js';
import { SUBMITTERS_BY_NODE_TYPE } from './submitters.js';

type StreamControls = Pick<
  ChatActions,
  'cancelStream' | 'cancelRoundtableStream' | 'branchRetry' | 'submitGrok'
>;

/** Stops running answers and sends messages again. */
export function createStreamControls(canvas: CanvasOps, actions: ChatActions): StreamControls {
  function cancel(handleId: string, fields: CanvasNode['data']): void {
    try {
      _rtAbortMap.get(handleId)?.abort();
      canvas.updateNodeData(handleId, fields);
    } catch (error) {
      console.error('Cancel stream failed', error);
    }
  }

  return {
    cancelStream: (handleId) => cancel(handleId, { streamStatus: 'canceled' }),
    cancelRoundtableStream: (responseNodeId) =>
      cancel(responseNodeId, { synthesisProcess: { stage: 'complete', progress: 100 }, canceled: true }),

    branchRetry(inputNodeId) {
      const node = canvas.getNode(inputNodeId);
      if (!node?.type || typeof node.data.userMessage !== 'string' || !node.data.userMessage) return;
      const { userMessage } = node.data;
      const copy = copyForRetry(node, placeBeside(canvas, node, INPUT_NODE_SIZE));
      canvas.setNodes((nodes) => [...nodes, copy]);
      joinAsBranch(canvas, inputNodeId, copy.id);
      canvas.followNode(copy.id, 'branch');
      // An answer that was sent on stays no message of the user.
      if (findAuthor(node, userMessage)) noteForwarded(copy.id, userMessage);
      const submitter = ownValue(SUBMITTERS_BY_NODE_TYPE, node.type);
      if (submitter) actions[submitter](userMessage, copy.id);
      else canvas.updateNodeData(copy.id, { interactionState: 'ready' });
    },

    submitGrok(message, inputNodeId) {
      console.log(`[Grok] submitGrok called from node ${inputNodeId}`);
      actions.submitGrokStream(message, inputNodeId);
    },
  };
}

/** Has a message follow all that another one follows. Where nothing was said before, only `branchOf` tells that they belong together. */
export function joinAsBranch(canvas: CanvasOps, inputNodeId: string, branchId: string): void {
  const leading = canvas.getEdges().filter(({ target }) => target === inputNodeId);
  const isFirst = !leading.some(({ source }) => isConversation(canvas.getNode(source)));
  if (isFirst) {
    const branchOf = textIn(canvas.getNode(inputNodeId)?.data.branchOf) || inputNodeId;
    canvas.updateNodeData(branchId, { branchOf });
  }
  canvas.setEdges((edges) => [
    ...edges,
    ...leading.map((edge) => ({ ...edge, id: `branch_${edge.id}_${randomId(4)}`, target: branchId })),
  ]);
}

function copyForRetry({ id, type, style, data }: CanvasNode, position: Point): CanvasNode {
  return {
    id: `branch_${id}_${randomId(4)}`,
    type,
    position,
    data: {
      label: data.label || 'Retry...',
      userMessage: data.userMessage,
      interactionState: 'processing',
      threadId: data.threadId,
      // A local node sends with its own model only.
      ...(data.model !== undefined && { model: data.model }),
    },
    ...(style && { style: { ...style } }),
  };
}
