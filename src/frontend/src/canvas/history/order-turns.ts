import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { listOf } from '#shared/values/unknown-values.js';
import { findSources } from './connected-nodes.js';
import { interleaveConnectedChains } from './interleave-chains.js';

/** Nodes that lie in one row are seldom exactly level. */
const ROW_TOLERANCE = 5;

/** As one reads the canvas: from top to bottom, and each row from left to right. */
export function sortByPosition(nodes: CanvasNode[]): CanvasNode[] {
  const rows: CanvasNode[][] = [];
  let lastY = Number.NEGATIVE_INFINITY;
  for (const node of nodes.toSorted((a, b) => a.position.y - b.position.y)) {
    if (node.position.y - lastY < ROW_TOLERANCE) rows.at(-1)!.push(node);
    else rows.push([node]);
    lastY = node.position.y;
  }
  return rows.flatMap((row) => row.sort((a, b) => a.position.x - b.position.x));
}

/**
 * As one reads the canvas, but for what the user has moved about: a node is never told before those that lead to it.
 */
export function sortByConversation(nodes: CanvasNode[], edges: CanvasEdge[]): CanvasNode[] {
  const waiting = new Map(sortByPosition(nodes).map((node) => [node.id, node]));
  const sources = findSources(edges);
  const told: CanvasNode[] = [];
  function tell(id: string): void {
    const node = waiting.get(id);
    if (!node) return;
    waiting.delete(id);
    sources.get(id)?.forEach(tell);
    told.push(node);
  }
  for (const id of waiting.keys()) tell(id);
  return told;
}

type Conversation = {
  turns: CanvasNode[];
  /** All that the input node is connected with, bypassed nodes included. */
  connected: CanvasNode[];
  edges: CanvasEdge[];
  inputNodeId: string;
};

/** The turns of a conversation in the order in which they were said. */
export function orderTurns({ turns, connected, edges, inputNodeId }: Conversation): CanvasNode[] {
  const inOrder = sortByConversation(connected, edges);
  const toldAt = new Map<CanvasNode, CanvasNode[]>();
  for (const turn of turns) {
    const place = findPlace(turn, inOrder);
    const others = toldAt.get(place) ?? [];
    toldAt.set(place, place === turn ? [...others, turn] : [turn, ...others]);
  }
  const places = interleaveConnectedChains(
    inOrder.filter((node) => toldAt.has(node)),
    edges,
    { allIds: connected.map(({ id }) => id), targetNodeId: inputNodeId },
  );
  return places.flatMap((place) => toldAt.get(place)!);
}

/**
 * A memo lies beside the input node, but is told where the oldest turn stood that it replaces; if the user has deleted
 * all of those, before the turns that followed them.
 */
function findPlace(turn: CanvasNode, inOrder: CanvasNode[]): CanvasNode {
  const findFirst = (ids: unknown) => inOrder.find(({ id }) => listOf(ids).includes(id));
  return findFirst(turn.data.replacesNodes) ?? findFirst(turn.data.keptRecentNodes) ?? turn;
}
