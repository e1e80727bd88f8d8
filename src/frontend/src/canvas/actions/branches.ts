import type { CanvasNode } from '#shared/graph/graph-records.js';
import { CHAT_RESPONSE_TYPES, CUSTOM_NODE_PREFIX, TOOL_NODE_TYPES } from '#shared/graph/node-families.js';
import { randomId } from '#shared/values/random-id.js';
import { textOf } from '#shared/values/unknown-values.js';
import { noteMessage } from '../../projects/note-use.js';
import type { CanvasOps, Point } from '../controller/canvas-ops.js';
import { readDraft } from '../graph/kept-drafts.js';
import { findNeighbours, reach } from '../graph/neighbours.js';
import { INPUT_NODE_SIZE } from '../layout/node-size.js';
import { placeBeside } from '../layout/place-in-talk.js';
import { withoutHeight } from '../nodes/kit/prompt/use-reset-height-on-send.js';
import { nextInputId } from '../streams/next-input.js';
import { boxOf, surround } from '../surface/near-view.js';
import { isConversation } from '../transcripts/conversation-chains.js';

type Given = {
  message: string;
  author: string;
  /** The turn whose answer it is, if it was sent on. */
  sentFrom?: string;
};

/** Puts a message on a branch of its own beside one that was sent, which stays. Returns the id of its node. */
export function addBranch(canvas: CanvasOps, sent: CanvasNode, { message, author, sentFrom }: Given): string {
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
      ...{ userMessage: message, source: author, sentFrom },
    },
  };
  canvas.setNodes((nodes) => [...nodes, node]);
  joinAsBranch(canvas, sent.id, id);
  return id;
}

/**
 * Gives an input node a message that the user has not typed there. One that holds a message already keeps it, with its
 * answers, and so does one where the user is writing something else: then the new one gets a branch beside it, from which
 * answers travel on as they do from the first. Returns the id of the node to send from.
 */
export function giveMessage(canvas: CanvasOps, node: CanvasNode, given: Given): string {
  const draft = readDraft(canvas.graphId, node.id)?.trim();
  const isWritten = Boolean(draft) && draft !== given.message.trim();
  if (!textOf(node.data.userMessage) && !isWritten) {
    const { message, author, sentFrom } = given;
    canvas.updateNodeData(node.id, { userMessage: message, source: author, sentFrom });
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

/**
 * The node from which a message goes out; undefined where there is none. If the user has stopped another message there and
 * written this one in its place, what had come of an answer stays with the first, on a branch beside it.
 */
export function prepareInput(canvas: CanvasOps, nodeId: string, message: string): CanvasNode | undefined {
  const node = canvas.getNode(nodeId);
  const stopped = textOf(node?.data.userMessage);
  if (node && stopped && stopped !== message) setAside(canvas, node);
  if (node) noteMessage(canvas.projectId);
  return canvas.getNode(nodeId);
}

function setAside(canvas: CanvasOps, node: CanvasNode): void {
  // A tool may be shown by a node of the user's own making.
  const isAnswer = ({ type = '', data }: CanvasNode) =>
    CHAT_RESPONSE_TYPES.has(type) ||
    TOOL_NODE_TYPES.has(type) ||
    (Boolean(data.turnId) && type.startsWith(CUSTOM_NODE_PREFIX));
  const answers = canvas
    .getEdges()
    .filter(({ source }) => source === node.id)
    .flatMap(({ target }) => canvas.getNode(target) ?? [])
    .filter(isAnswer)
    .map(({ id }) => id);
  if (answers.length === 0) {
    // Nobody has answered it, and nobody shall: it would go along with the new one.
    canvas.updateNodeData(node.id, { userMessage: undefined, label: undefined });
    return;
  }
  const moved = reach(answers, findNeighbours(canvas.getEdges()).next, (id) => id !== node.id);
  const boxes = canvas
    .getNodes()
    .filter(({ id }) => moved.has(id))
    .map(boxOf);
  const { left, top, right, bottom } = boxes.reduce(surround, boxOf(node));
  const place = placeBeside(canvas, node, { width: right - left, height: bottom - top });
  const shift = ({ x, y }: Point) => ({ x: x + place.x - left, y });

  const { cancelHandleId, openTurns, error, failedTurn, inputText, inputSource, ...said } = node.data;
  const copy = {
    ...withoutHeight(node),
    ...{ id: nextInputId(node.id), position: shift(node.position), selected: false },
    data: { ...said, label: 'Asked before', interactionState: 'sent' },
  };
  canvas.setNodes((nodes) =>
    nodes.flatMap((each) => {
      if (moved.has(each.id)) return { ...each, position: shift(each.position) };
      if (each.id !== node.id) return each;
      return [
        copy,
        { ...each, data: { ...each.data, userMessage: undefined, turnIds: undefined, label: undefined } },
      ];
    }),
  );
  canvas.setEdges((edges) =>
    edges.map((edge) =>
      edge.source === node.id && answers.includes(edge.target) ? { ...edge, source: copy.id } : edge,
    ),
  );
  joinAsBranch(canvas, node.id, copy.id);
}

/**
 * Has a message follow all that another one follows. Where nothing was said before, only `branchOf` tells that they belong
 * together.
 */
export function joinAsBranch(canvas: CanvasOps, inputNodeId: string, branchId: string): void {
  const leading = canvas.getEdges().filter(({ target }) => target === inputNodeId);
  const isFirst = !leading.some(({ source }) => isConversation(canvas.getNode(source)));
  if (isFirst) {
    const branchOf = textOf(canvas.getNode(inputNodeId)?.data.branchOf) || inputNodeId;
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
