import type { NodeSize } from '#shared/graph/graph-records.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { offerWayBack, wayBackToPlaces } from '../controller/way-back.js';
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
  const places = new Map(canvas.getNodes().map(({ id, position }) => [id, position]));
  const measuredDimensions = new Map<string, NodeSize>();
  for (const { id } of canvas.getNodes()) {
    const size = canvas.measure(id);
    if (size) measuredDimensions.set(id, size);
  }
  canvas.setNodes((nodes) =>
    direction
      ? layoutGraph(nodes, canvas.getEdges(), { direction, measuredDimensions })
      : layoutColumns(nodes, canvas.getEdges()),
  );
  return offerWayBack(canvas, message, wayBackToPlaces(canvas, places));
}
