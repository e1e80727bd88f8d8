import type { CanvasEdge } from '#shared/graph/graph-records.js';

/** Joins two nodes of a conversation in the colour of whoever made the second. */
export function createChainEdge(source: string, target: string, stroke: string): CanvasEdge {
  return {
    id: `edge_${source}_${target}`,
    source,
    target,
    type: 'default',
    style: { stroke, strokeWidth: 2 },
  };
}
