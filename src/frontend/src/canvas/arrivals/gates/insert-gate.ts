import { showToast } from '#lib/window/toast.js';
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import type { CanvasOps, Point } from '../../controller/canvas-ops.js';
import type { CanvasState } from '../../controller/canvas-state.js';
import { changeForUser } from '../../controller/user-changes.js';

/** The widget marks a node while the user drags it. */
type MovableNode = CanvasNode & { dragging?: boolean };
type Graph = Pick<CanvasState, 'nodes' | 'edges'>;

/** From the corner of a gate to the point that counts. */
const GATE_CENTER = { x: 40, y: 30 };
const REACH = 25;

/** The gate under the pointer, as long as it is not part of a connection yet. */
export function findDraggedGate({ nodes, edges }: Graph): CanvasNode | undefined {
  const gate = nodes.find(({ type, dragging }: MovableNode) => type === 'contextGate' && dragging);
  return gate && !edges.some(({ source, target }) => source === gate.id || target === gate.id)
    ? gate
    : undefined;
}

/** The connection on which a gate lies. */
export function findEdgeBelow({ nodes, edges }: Graph, { position }: CanvasNode): CanvasEdge | undefined {
  const point = { x: position.x + GATE_CENTER.x, y: position.y + GATE_CENTER.y };
  const centers = new Map(nodes.map((node) => [node.id, centerOf(node)]));
  return edges.find(({ source, target }) => {
    const [from, to] = [centers.get(source), centers.get(target)];
    return from && to && distanceToLine(point, from, to) <= REACH;
  });
}

/** Puts a gate into the connection on which it was dropped. */
export function dropGate(canvas: CanvasOps, gate: CanvasNode): void {
  const edge = findEdgeBelow({ nodes: canvas.getNodes(), edges: canvas.getEdges() }, gate);
  const source = canvas.getNode(edge?.source ?? '');
  const target = canvas.getNode(edge?.target ?? '');
  if (!edge || !source || !target) {
    showToast('Context gate placed. Drag over connection lines to insert between nodes.', 3000);
    return;
  }
  const [from, to] = [source, target].map(({ type, data }) => data.label ?? type);
  const position = {
    x: (source.position.x + target.position.x) / 2 - GATE_CENTER.x,
    y: (source.position.y + target.position.y) / 2 - GATE_CENTER.y,
  };
  const fields = {
    gateType: 'selective',
    status: 'filtering',
    branchLabel: `${from} → ${to}`,
    description: `Controls context flow from ${from} to ${to}`,
  };
  const half = { type: 'default', style: edge.style, data: { noAnimate: true } };
  changeForUser(canvas, () => {
    canvas.setNodes((nodes) =>
      nodes.map((node) =>
        node.id === gate.id ? { ...node, position, data: { ...node.data, ...fields } } : node,
      ),
    );
    canvas.setEdges((edges) => [
      ...edges.filter(({ id }) => id !== edge.id),
      // A branch goes on holding back what it held back before.
      { ...edge, ...half, id: `edge-${source.id}-${gate.id}`, target: gate.id, targetHandle: null },
      {
        ...half,
        id: `edge-${gate.id}-${target.id}`,
        source: gate.id,
        target: target.id,
        targetHandle: edge.targetHandle,
      },
    ]);
  });
  showToast(`Context gate inserted between ${from} and ${to}`, 4000);
}

function centerOf({ position, width, height, measured }: CanvasNode): Point {
  return {
    x: position.x + (width ?? measured?.width ?? 150) / 2,
    y: position.y + (height ?? measured?.height ?? 100) / 2,
  };
}

function distanceToLine(point: Point, from: Point, to: Point): number {
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const along = ((point.x - from.x) * dx + (point.y - from.y) * dy) / (dx * dx + dy * dy || 1);
  const nearest = Math.min(1, Math.max(0, along));
  return Math.hypot(point.x - from.x - nearest * dx, point.y - from.y - nearest * dy);
}
