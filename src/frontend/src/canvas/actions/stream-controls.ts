import type { CanvasNode } from '#shared/graph/graph-records.js';
import { readAuthor } from '#shared/graph/message-author.js';
import { randomId } from '#shared/values/random-id.js';
import { ownValue } from '#shared/values/unknown-values.js';
import type { CanvasOps, Point } from '../controller/canvas-ops.js';
import { INPUT_NODE_SIZE } from '../layout/node-size.js';
import { placeBeside } from '../layout/place-in-talk.js';
import { _rtAbortMap } from './abort-map.js';
import { joinAsBranch } from './branches.js';
import type { ChatActions } from './chat-actions.js';
import { stopOnServer } from './stop-on-server.js';
import { SUBMITTERS_BY_NODE_TYPE } from './submitters.js';

type StreamControls = Pick<
  ChatActions,
  'cancelStream' | 'cancelRoundtableStream' | 'branchRetry' | 'submitGrok'
>;

/** Stops running answers and sends messages again. */
export function createStreamControls(canvas: CanvasOps, actions: ChatActions): StreamControls {
  function cancel(handleId: string, fields: CanvasNode['data']): void {
    try {
      const answer = _rtAbortMap.get(handleId);
      if (answer) answer.abort();
      // Another window plays it.
      else stopOnServer(handleId);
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
      canvas.showNode(copy.id, { isAsked: true });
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

function copyForRetry(node: CanvasNode, position: Point): CanvasNode {
  const { id, type, style, data } = node;
  return {
    id: `branch_${id}_${randomId(4)}`,
    type,
    position,
    data: {
      label: data.label || 'Retry...',
      userMessage: data.userMessage,
      source: readAuthor(node),
      interactionState: 'processing',
      threadId: data.threadId,
      // A local node sends with its own model only.
      ...(data.model !== undefined && { model: data.model }),
    },
    ...(style && { style: { ...style } }),
  };
}
