import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { findNeighbours, reach } from '../graph/neighbours.js';
import { boxOf } from '../surface/near-view.js';
import { shownSize } from './node-size.js';

/** How far down each node goes, by its id. */
export type Moves = ReadonlyMap<string, number>;

type Options = {
  /** Moves that have yet to be made. */
  due?: Moves;
  /** What ends above this line is out of sight. */
  sightTop?: number;
};

/** Between a node that has grown and what was beside the conversation below it. */
const GAP = 24;

/**
 * A node that grows or shrinks, by a thought that is opened or an image that arrives, moves what follows below it, so that
 * it covers nothing and leaves no hole. What is not connected with it moves only where it would be covered. Out of sight it
 * moves what comes before it instead: the user reads on undisturbed.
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
  const grown: string[] = [];
  const move = (id: string, distance: number) => moves.set(id, (moves.get(id) ?? 0) + distance);
  let links: ReturnType<typeof findNeighbours> | undefined;
  for (const node of nodes) {
    const previous = old.get(node.id);
    if (!previous || previous.measured === node.measured) continue;
    const growth = endOf(node) - endOf(previous);
    if (growth === 0) continue;
    const end = endOf(previous) + (due.get(node.id) ?? 0);
    links ??= findNeighbours(edges);
    const { previous: earlier, next } = links;
    const isBelow = (id: string) => topOf(id) >= end;
    // Another way that begins beside the node stays in one piece, and a file stays at its message.
    const followers = reach([node.id], next, isBelow);
    const below = reach(followers, earlier, (id) => isBelow(id) && !earlier.has(id));
    below.delete(node.id);
    // With nothing below it, it disturbs nobody.
    if (end > sightTop || below.size === 0) {
      for (const id of below) move(id, growth);
      if (growth > 0) grown.push(node.id);
      continue;
    }
    // With all that hangs on what comes before it.
    for (const id of reach(reach(reach([node.id], earlier), next), earlier))
      if (!below.has(id)) move(id, -growth);
  }
  if (grown.length > 0) uncover();
  return moves;

  /** Moves what would be covered by a node that has grown or moved, and so on. */
  function uncover(): void {
    const boxes = new Map(nodes.map((node) => [node.id, placeBefore(node)]));
    const top = Math.min(...grown.map((id) => boxes.get(id)!.bottom));
    const loose = [...boxes].filter(([id, box]) => box.top >= top && !moves.has(id));
    if (loose.length === 0) return;
    const next = new Set([...grown, ...moves.keys()]);
    for (const id of next) {
      const above = boxes.get(id)!;
      const end = above.top + above.height + (moves.get(id) ?? 0);
      for (const [otherId, below] of loose) {
        if (below.top < above.bottom || below.left >= above.right || below.right <= above.left) continue;
        const gap = Math.min(below.top - above.bottom, GAP);
        const lack = end + gap - below.top - (moves.get(otherId) ?? 0);
        if (lack <= 0) continue;
        move(otherId, lack);
        // Once more, if it has made others move already.
        next.delete(otherId);
        next.add(otherId);
      }
    }
  }

  /** Where it was, and how tall it is now. */
  function placeBefore(node: CanvasNode) {
    const { left, right, bottom, top } = boxOf(node);
    const before = topOf(node.id);
    const previous = old.get(node.id) ?? node;
    return { left, right, top: before, bottom: before + shownSize(previous).height, height: bottom - top };
  }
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
