import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';

/** The last node of a conversation: of the given nodes, the rightmost that leads to none of the others. */
export function findChainTail(nodes: CanvasNode[], edges: CanvasEdge[], ids: string[]): CanvasNode | null {
  const byId = new Map(nodes.map((node) => [node.id, node]));
  const members = new Set(ids.filter((id) => byId.has(id)));
  const leading = new Set(
    edges
      .filter(({ source, target }) => members.has(source) && members.has(target))
      .map(({ source }) => source),
  );
  let tail: CanvasNode | null = null;
  for (const id of members) {
    const node = byId.get(id)!;
    if (!leading.has(id) && (!tail || node.position.x > tail.position.x)) tail = node;
  }
  return tail;
}
