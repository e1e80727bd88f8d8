import { nameTurn } from '#shared/graph/find-turns.js';
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { USER } from '#shared/graph/message-author.js';
import { NODE_TYPE_PROVIDER } from '#shared/graph/node-families.js';
import { ownValue } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { readTextBox } from '../graph/kept-drafts.js';
import { findAuthor } from '../streams/message-author.js';
import { nodeIdAround } from '../surface/node-id-around.js';
import { createUpstreamWalk } from './find-answers.js';
import { composeForwardText } from './forward-text.js';

// An answer takes the place of the text box that it is sent from. Where the user is writing, it waits until they say how
// it goes on: the input node's `heldAnswer` is its id.

/** Whether the user has written something in an input node, or has the cursor there. Texts of agents hold nothing up. */
export function isWrittenIn(canvas: CanvasOps, node: CanvasNode): boolean {
  const text = readTextBox(canvas.graphId, node);
  if (text.trim() && findAuthor(node, text) === USER) return true;
  const focused = document.activeElement;
  return Boolean(focused?.matches('textarea')) && nodeIdAround(focused) === node.id;
}

/** The answer that waits at an input node; undefined when it was deleted meanwhile, too. */
export function findHeldAnswer(nodeId: string, nodes: CanvasNode[]): CanvasNode | undefined {
  const { heldAnswer, userMessage } = nodes.find(({ id }) => id === nodeId)?.data ?? {};
  return heldAnswer && !userMessage ? nodes.find(({ id }) => id === heldAnswer) : undefined;
}

/** What a model's answer says to the next one, and whose words it is; an empty message when there is nothing to tell. */
export function toForwardedMessage(answer: CanvasNode, upstream: CanvasNode[]) {
  const author = ownValue(NODE_TYPE_PROVIDER, answer.type ?? '') ?? 'unknown-ai';
  return { message: composeForwardText(answer, upstream), author, sentFrom: nameTurn(answer) };
}

/** Has the user's own message follow the answer, as it does where one writes below it. */
export function joinHeldAnswer(canvas: CanvasOps, nodeId: string): void {
  const answer = findHeldAnswer(nodeId, canvas.getNodes());
  canvas.updateNodeData(nodeId, { heldAnswer: undefined });
  if (!answer) return;
  const edge: CanvasEdge = { id: `held-${answer.id}-${nodeId}`, source: answer.id, target: nodeId };
  canvas.setEdges((edges) => [...edges, edge]);
}

/** Puts the answer on the input node as its message, under the model's name. Returns what is to be sent. */
export function takeHeldAnswer(canvas: CanvasOps, nodeId: string): string {
  const nodes = canvas.getNodes();
  const answer = findHeldAnswer(nodeId, nodes);
  if (!answer) return '';
  const { message, author, sentFrom } = toForwardedMessage(
    answer,
    createUpstreamWalk(nodes, canvas.getEdges())(answer.id),
  );
  canvas.updateNodeData(nodeId, { heldAnswer: undefined, userMessage: message, source: author, sentFrom });
  return message;
}
