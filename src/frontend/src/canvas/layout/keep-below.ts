import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { findNeighbours, reach } from '../graph/neighbours.js';
import { shownSize } from './node-size.js';

/** How far down each node goes, by its id. */
export type Moves = ReadonlyMap<string, number>;

type Options = {
  /** Moves that have yet to be made. */
  due?: Moves;
  /** What ends above this line is out of sight. */
  sightTop?: number;
};

/**
 * A node that grows or shrinks, by a thought that is opened or an image that arrives, moves what follows below it, so that
 * it covers nothing and leaves no hole. Out of sight it moves what comes before it instead: the user reads on undisturbed.
 */
export function findMoves(
  before: CanvasNode[],
  nodes: CanvasNode[],
  edges: CanvasEdge[],
  { due = new Map(), sightTop = Number.NEGATIVE_INFINITY }: Options = {},
): Moves {
  const old = new Map(before.map((node) => [node.id, node]));
  const topOf = (id: string) => (old.get(id)?.position.y ?? 0) + (due.get(id) ?? 0);
  const moves = new Map<string, number>();
  const move = (id: string, distance: number) => moves.set(id, (moves.get(id) ?? 0) + distance);
  let links: ReturnType<typeof findNeighbours> | undefined;
  for (const node of nodes) {
    const previous = old.get(node.id);
    if (!previous || previous.measured === node.measured) continue;
    const growth = endOf(node) - endOf(previous);
    if (growth === 0) continue;
    const end = endOf(previous) + (due.get(node.id) ?? 0);
    links ??= findNeighbours(edges);
    const followers = reach([node.id], links.next);
    const isBelow = (id: string) => id !== node.id && followers.has(id) && topOf(id) >= end;
    if (end > sightTop) {
      for (const id of followers) if (isBelow(id)) move(id, growth);
      continue;
    }
    // With all that hangs on what comes before it.
    for (const id of reach(reach([node.id], links.previous), links.next)) if (!isBelow(id)) move(id, -growth);
  }
  return moves;
}

export function moveDown(nodes: CanvasNode[], moves: Moves): CanvasNode[] {
  if (moves.size === 0) return nodes;
  return nodes.map((node) => {
    const move = moves.get(node.id);
    return move ? { ...node, position: { x: node.position.x, y: node.position.y + move } } : node;
  });
}

function endOf(node: CanvasNode): number {
  return node.position.y + shownSize(node).height;
}
