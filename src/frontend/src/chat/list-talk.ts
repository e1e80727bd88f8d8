import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { QUESTION_TYPES } from '#shared/graph/node-families.js';
import { findNodeKind } from '#shared/graph/node-kinds.js';
import { listOf, textOf } from '#shared/values/unknown-values.js';
import { PICTURE_TYPES } from '../canvas/controller/deleted-parts.js';
import { findNeighbours, reach } from '../canvas/graph/neighbours.js';
import { isConversation } from '../canvas/transcripts/conversation-chains.js';

type Graph = { nodes: CanvasNode[]; edges: CanvasEdge[] };

/**
 * Of these nodes those in which something was said, with the memos that sum it up and all that hangs on nothing else, such as
 * files and drawings. What the user has noted, and what tells of them, stays.
 */
export function listTalk({ nodes, edges }: Graph, nodeIds: Iterable<string>): string[] {
  const wanted = new Set(nodeIds);
  // The box for the next message came with an answer, and is none of it.
  const turnOf = ({ type = '', data }: CanvasNode) => (QUESTION_TYPES.has(type) ? '' : textOf(data.turnId));
  const turns = new Set(nodes.filter(({ id }) => wanted.has(id)).map(turnOf));
  turns.delete('');
  const isWanted = (node: CanvasNode) => wanted.has(node.id) || turns.has(turnOf(node));
  const talk = new Set(nodes.filter((node) => isWanted(node) && isConversation(node)).map(({ id }) => id));
  const hanging = new Set(nodes.filter(canHang).map(({ id }) => id));
  const neighbours = joinBoth(edges);
  // Several pictures of one message are a chain that leads to it.
  const attached = [...hanging].filter((id) => {
    const group = [...reach([id], neighbours, (other) => hanging.has(other))];
    const held = group.flatMap((each) => neighbours.get(each) ?? []).filter((other) => !hanging.has(other));
    return held.length > 0 && held.every((other) => talk.has(other));
  });
  const isTold = (id: unknown) => talk.has(String(id));
  const memos = nodes.filter(({ data }) => listOf(data.replacesNodes).some(isTold)).map(({ id }) => id);
  return [...new Set([...talk, ...attached, ...memos])];
}

/** A question with all that has answered it. */
export function listExchange(graph: Graph, questionId: string): string[] {
  const questions = new Set(
    graph.nodes.filter(({ type = '' }) => QUESTION_TYPES.has(type)).map(({ id }) => id),
  );
  const { next } = findNeighbours(graph.edges);
  return listTalk(
    graph,
    reach([questionId], next, (id) => !questions.has(id)),
  );
}

function canHang(node: CanvasNode): boolean {
  const { role, isNote, isAboutUser } = findNodeKind(node.type ?? '') ?? {};
  const isMaterial = role !== undefined || PICTURE_TYPES.has(node.type);
  return isMaterial && !isConversation(node) && !isNote && !isAboutUser;
}

function joinBoth(edges: CanvasEdge[]): ReadonlyMap<string, string[]> {
  const turned = edges.map((edge) => ({ ...edge, source: edge.target, target: edge.source }));
  return findNeighbours([...edges, ...turned]).next;
}
