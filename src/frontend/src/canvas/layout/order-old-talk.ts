import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { boxOf, overlap } from '../surface/near-view.js';
import { isTalk } from '../surface/questions.js';
import { layoutColumns } from './layout-columns.js';
import { withTalkWidth } from './node-size.js';

type Graph = { nodes: CanvasNode[]; edges: CanvasEdge[] };

/**
 * Conversations that came from elsewhere used to stand in rows, with no width of their own. As wide as messages are now, they
 * would cover each other: such a graph is put in order when it opens. Nothing for any other graph.
 */
export function orderOldTalk({ nodes, edges }: Graph): CanvasNode[] | null {
  const unsized = new Map(
    nodes
      .filter((node) => isTalk(node) && withTalkWidth(node) !== node)
      .map((node) => [node.id, boxOf(withTalkWidth({ ...node, measured: undefined }))]),
  );
  const isCovered = edges.some(({ source, target }) => {
    const [a, b] = [unsized.get(source), unsized.get(target)];
    return a && b && a !== b && overlap(a, b);
  });
  if (!isCovered) return null;
  return layoutColumns(
    nodes.map((node) => (isTalk(node) ? withTalkWidth(node) : node)),
    edges,
  );
}
