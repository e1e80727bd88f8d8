import type { NodeSize } from '../../../../shared/graph/graph-records.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { layoutGraph } from './layout-graph.js';

/** Puts all nodes in order, by the sizes at which they are shown. */
export function tidyLayout(canvas: CanvasOps, direction: 'LR' | 'TB' = 'LR'): void {
  const measuredDimensions = new Map<string, NodeSize>();
  for (const { id } of canvas.getNodes()) {
    const size = canvas.measure(id);
    if (size) measuredDimensions.set(id, size);
  }
  canvas.setNodes((nodes) => layoutGraph(nodes, canvas.getEdges(), { direction, measuredDimensions }));
}
