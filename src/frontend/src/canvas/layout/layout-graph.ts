import { graphlib, layout } from '@dagrejs/dagre';
import type { CanvasEdge, CanvasNode, NodeSize } from '#shared/graph/graph-records.js';
import { LAYOUT_MARGIN, layoutOrder, placeOnGrid } from './grid-layout.js';
import { nodeLayoutSize } from './node-size.js';

export type LayoutOptions = {
  /** "LR" and "RL" fill a grid in reading order; all others, such as "TB" and "BT", put the graph in layers. */
  direction?: string;
  nodeSpacing?: number;
  rankSpacing?: number;
  /** For grids only. */
  maxRowWidth?: number;
  measuredDimensions?: ReadonlyMap<string, NodeSize>;
};

/** Gives every node a new place, so that the canvas reads in order. */
export function layoutGraph(
  nodes: CanvasNode[],
  edges: CanvasEdge[],
  {
    direction = 'LR',
    nodeSpacing = 60,
    rankSpacing = 120,
    maxRowWidth = 12_000,
    measuredDimensions,
  }: LayoutOptions = {},
): CanvasNode[] {
  if (nodes.length === 0) return nodes;
  if (direction === 'LR' || direction === 'RL') {
    const options = { nodeSpacing, rankSpacing, maxRowWidth, measuredDimensions };
    return placeOnGrid(nodes, layoutOrder(nodes, edges), options);
  }

  const graph = new graphlib.Graph({ multigraph: true });
  graph.setGraph({
    rankdir: direction,
    nodesep: nodeSpacing,
    ranksep: rankSpacing,
    marginx: LAYOUT_MARGIN,
    marginy: LAYOUT_MARGIN,
  });
  for (const node of nodes) graph.setNode(node.id, { ...nodeLayoutSize(node, measuredDimensions) });
  for (const { id, source, target } of edges) {
    // The library would make nodes of ends that are not in the graph.
    if (graph.hasNode(source) && graph.hasNode(target)) graph.setEdge(source, target, {}, id);
  }
  layout(graph);
  return nodes.map((node) => {
    const { x, y, width, height } = graph.node(node.id);
    return Number.isFinite(x) && Number.isFinite(y)
      ? { ...node, position: { x: x - width / 2, y: y - height / 2 } }
      : node;
  });
}
