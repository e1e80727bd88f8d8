import type { CanvasEdge } from '#shared/graph/graph-records.js';

/** The nodes to which each node is joined, all by their ids. */
export type Neighbours = ReadonlyMap<string, string[]>;

export function findNeighbours(edges: CanvasEdge[]): { previous: Neighbours; next: Neighbours } {
  const previous = new Map<string, string[]>();
  const next = new Map<string, string[]>();
  const add = (neighbours: Map<string, string[]>, id: string, other: string) => {
    const known = neighbours.get(id);
    if (known) known.push(other);
    else neighbours.set(id, [other]);
  };
  for (const { source, target } of edges) {
    add(previous, target, source);
    add(next, source, target);
  }
  return { previous, next };
}

/** The given nodes, and all that can be reached from them over nodes that may be entered. */
export function reach(
  from: Iterable<string>,
  neighbours: Neighbours,
  mayEnter: (id: string) => boolean = () => true,
): Set<string> {
  // A set hands out what is added to it while it is walked through.
  const found = new Set(from);
  for (const id of found) {
    for (const other of neighbours.get(id) ?? []) if (mayEnter(other)) found.add(other);
  }
  return found;
}
