import type { CanvasNode } from '#shared/graph/graph-records.js';
import { QUESTION_TYPES } from '#shared/graph/node-families.js';
import { TALK_EDGE_COLOR } from '#shared/graph/talk-column.js';
import type { LaterChat } from '#shared/imports/converter.js';
import type { CanvasOps } from '../canvas/controller/canvas-ops.js';
import { changeGraph } from '../canvas/controller/open-graphs.js';
import { passDraftOn } from '../canvas/graph/kept-drafts.js';
import { placeBelow, placeFirst } from '../canvas/layout/place-in-talk.js';
import { createChainEdge } from '../canvas/results/chain-edge.js';
import { boxOf, surround } from '../canvas/surface/near-view.js';
import { isConversation } from '../canvas/transcripts/conversation-chains.js';
import { placeAfter } from '../chat/composer/use-chat-draft.js';
import { beginChatAt } from '../chat/use-conversations.js';

export type Added = {
  count: number;
  /** The user had gone on with the conversation here, and what is new stands on a branch beside that. */
  isBeside: boolean;
};

/**
 * Has conversations go on with what was said elsewhere since. What the user has made on the canvas stays as it is. The chat
 * begins at the new messages then.
 */
export async function addToCanvas(
  place: { graphId: string; projectId: string },
  chats: readonly LaterChat[],
): Promise<Added> {
  const added = await changeGraph(place, (canvas) => chats.map((chat) => addChat(canvas, chat)));
  return {
    count: added.reduce((sum, { count }) => sum + count, 0),
    isBeside: added.some(({ isBeside }) => isBeside),
  };
}

function addChat(canvas: CanvasOps, { nodes: given, earlierIds }: LaterChat): Added {
  // The window may have closed before the server heard that they are here.
  const known = given.findLastIndex(({ id }) => canvas.getNode(id));
  const nodes = given.slice(known + 1);
  const [first, last] = [nodes[0], nodes.at(-1)];
  if (!first || !last) return { count: 0, isBeside: false };
  const earlier = [
    ...given
      .slice(0, known + 1)
      .map(({ id }) => id)
      .reverse(),
    ...earlierIds,
  ].flatMap((id) => canvas.getNode(id) ?? []);
  const [before] = earlier;
  const isBeside = canvas
    .getEdges()
    .some(({ source, target }) => source === before?.id && isSaid(canvas.getNode(target)));

  const { left, top, right, bottom } = nodes.map(boxOf).reduce(surround);
  const size = { width: right - left, height: bottom - top };
  const place = before ? placeBelow(canvas, before, size) : placeFirst(canvas, size);
  const placed = nodes.map((node) => ({
    ...node,
    position: { x: node.position.x - left + place.x, y: node.position.y - top + place.y },
  }));
  const chain = before ? [before, ...nodes] : nodes;
  canvas.setNodes((others) => [...others, ...placed]);
  canvas.setEdges((others) => [
    ...others,
    ...chain.slice(1).map(({ id }, index) => createChainEdge(chain[index]!.id, id, TALK_EDGE_COLOR)),
  ]);

  // What the user has begun to write below the last message follows the new one.
  const [question, nextQuestion] = [earlier.find(isQuestion), nodes.findLast(isQuestion)];
  if (question && nextQuestion) passDraftOn(canvas.graphId, placeAfter(question), placeAfter(nextQuestion));
  beginChatAt(canvas, last.id);
  return { count: nodes.filter(isConversation).length, isBeside };
}

const isQuestion = ({ type = '' }: CanvasNode) => QUESTION_TYPES.has(type);

/** An input node in which nothing was sent yet comes with each answer. */
function isSaid(node: CanvasNode | undefined): boolean {
  return node !== undefined && isConversation(node) && !(isQuestion(node) && !node.data.userMessage);
}
