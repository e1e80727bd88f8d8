import type { NodeSize } from '#shared/graph/graph-records.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { changeForUser } from '../controller/user-changes.js';
import { layoutColumns } from './layout-columns.js';
import { layoutGraph } from './layout-graph.js';

/**
 * Puts all nodes in order, by the sizes at which they are shown, and offers to put them back: conversations in columns, unless
 * somebody wants a direction. Returns what ends the offer.
 */
export function tidyLayout(
  canvas: CanvasOps,
  { direction, message }: { direction?: 'LR' | 'TB'; message: string },
): () => void {
  const measuredDimensions = new Map<string, NodeSize>();
  for (const { id } of canvas.getNodes()) {
    const size = canvas.measure(id);
    if (size) measuredDimensions.set(id, size);
  }
  const arrange = () =>
    canvas.setNodes((nodes) =>
      direction
        ? layoutGraph(nodes, canvas.getEdges(), { direction, measuredDimensions })
        : layoutColumns(nodes, canvas.getEdges()),
    );
  return changeForUser(canvas, arrange, message);
}
