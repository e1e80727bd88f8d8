import type { NodeSize } from '../../../../shared/graph/graph-records.js';
import { showToast } from '../../lib/toast.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { layoutGraph } from './layout-graph.js';

const TAKE_BACK_MS = 15_000;

/** Puts all nodes in order, by the sizes at which they are shown, and offers to put them back. */
export function tidyLayout(
  canvas: CanvasOps,
  { direction = 'LR', message }: { direction?: 'LR' | 'TB'; message: string },
): void {
  const places = new Map(canvas.getNodes().map(({ id, position }) => [id, position]));
  const measuredDimensions = new Map<string, NodeSize>();
  for (const { id } of canvas.getNodes()) {
    const size = canvas.measure(id);
    if (size) measuredDimensions.set(id, size);
  }
  canvas.setNodes((nodes) => layoutGraph(nodes, canvas.getEdges(), { direction, measuredDimensions }));
  showToast(message, TAKE_BACK_MS, undefined, {
    label: 'Take back',
    onClick: () =>
      canvas.setNodes((nodes) =>
        nodes.map((node) => ({ ...node, position: places.get(node.id) ?? node.position })),
      ),
  });
}
