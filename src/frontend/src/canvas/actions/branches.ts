import type { CanvasNode } from '#shared/graph/graph-records.js';
import { randomId } from '#shared/values/random-id.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { textIn } from '../graph/node-fields.js';
import { INPUT_NODE_SIZE } from '../layout/node-size.js';
import { placeBeside } from '../layout/place-in-talk.js';
import { nextInputId } from '../streams/next-input.js';
import { isConversation } from '../transcripts/conversation-chains.js';

type Given = { message: string; author: string };

/** Puts a message on a branch of its own beside one that was sent, which stays. Returns the id of its node. */
export function addBranch(canvas: CanvasOps, sent: CanvasNode, { message, author }: Given): string {
  const { threadId, model, roundtableConfig } = sent.data;
  const id = nextInputId(sent.id);
  const node = {
    // It is sent at once, so that it is as tall as its message.
    ...{ id, type: sent.type, style: { width: INPUT_NODE_SIZE.width } },
    position: placeBeside(canvas, sent, INPUT_NODE_SIZE),
    data: {
      ...{ label: 'Your turn...', interactionState: 'ready', threadId },
      ...(model !== undefined && { model }),
      ...(roundtableConfig !== undefined && { roundtableConfig }),
      ...{ userMessage: message, source: author },
    },
  };
  canvas.setNodes((nodes) => [...nodes, node]);
  joinAsBranch(canvas, sent.id, id);
  return id;
}

/**
 * Gives an input node a message that the user has not typed there. One that holds a message already keeps it, with its
 * answers: then the new one gets a branch beside it, from which answers travel on as they do from the first. Returns the id
 * of the node to send from.
 */
export function giveMessage(canvas: CanvasOps, node: CanvasNode, given: Given): string {
  if (!textIn(node.data.userMessage)) {
    canvas.updateNodeData(node.id, { userMessage: given.message, source: given.author });
    return node.id;
  }
  const id = addBranch(canvas, node, given);
  const onward = canvas.getEdges().filter(({ source, data }) => source === node.id && data?.autoForward);
  canvas.setEdges((edges) => [
    ...edges,
    ...onward.map((edge) => ({ ...edge, id: `branch_${edge.id}_${randomId(4)}`, source: id })),
  ]);
  return id;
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
    ...leading.map(({ data, ...edge }) => ({
      ...edge,
      ...{ id: `branch_${edge.id}_${randomId(4)}`, target: branchId },
      // The next answer goes on to the first of them alone: each time costs money.
      ...(data && { data: { ...data, autoForward: false } }),
    })),
  ]);
}
