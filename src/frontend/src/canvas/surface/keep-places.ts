import type { NodeChangeset, OnNodeDrag } from '@xyflow/react';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import type { CanvasOps, Point } from '../controller/canvas-ops.js';
import { keepWayBack, wayBackToPlaces } from '../controller/way-back.js';

/** Key presses that follow each other so soon are one move. */
const KEY_PAUSE_MS = 1000;

/** Nodes that the user drags can be put back. */
export function keepPlaces(
  canvas: CanvasOps,
): Record<'onNodeDragStart' | 'onNodeDragStop', OnNodeDrag<CanvasNode>> {
  let places: ReadonlyMap<string, Point> = new Map();
  return {
    onNodeDragStart(_event, _node, nodes) {
      places = new Map(nodes.map(({ id }) => [id, canvas.getNode(id)?.position ?? { x: 0, y: 0 }]));
    },
    onNodeDragStop() {
      keepWayBack(canvas, wayBackToPlaces(canvas, places));
    },
  };
}

/** So can those that the user moves with the arrow keys. To be told of all changes before they are applied. */
export function keepPlacesBeforeKeys(canvas: CanvasOps): (changes: NodeChangeset<CanvasNode>) => void {
  let lastMove = { ids: '', time: 0 };
  return (changes) => {
    const places = findPlacesBeforeKeys(canvas, changes);
    if (places.size === 0) return;
    const [ids, time] = [[...places.keys()].join(), Date.now()];
    const isSameMove = ids === lastMove.ids && time - lastMove.time < KEY_PAUSE_MS;
    lastMove = { ids, time };
    if (isSameMove) return;
    const putBack = wayBackToPlaces(canvas, places);
    keepWayBack(canvas, () => {
      lastMove = { ids: '', time: 0 };
      putBack();
    });
  };
}

function findPlacesBeforeKeys(
  canvas: CanvasOps,
  changes: NodeChangeset<CanvasNode>,
): ReadonlyMap<string, Point> {
  const places = new Map<string, Point>();
  for (const change of changes) {
    // A drag is told so too at its end, when the nodes are there already. Resizing tells nothing of dragging.
    if (change.type !== 'position' || change.dragging !== false || !change.position) continue;
    const before = canvas.getNode(change.id)?.position;
    const { x, y } = change.position;
    if (before && (before.x !== x || before.y !== y)) places.set(change.id, before);
  }
  return places;
}

/** Gives a node that the user resizes its size back, which may be that of its content. */
export function keepSize(canvas: CanvasOps, nodeId: string) {
  let before: CanvasNode | undefined;
  return {
    onResizeStart() {
      before = canvas.getNode(nodeId);
    },
    onResizeEnd() {
      const after = canvas.getNode(nodeId);
      if (!before || !after) return;
      const { position, width, height, style } = before;
      // A click on the frame resizes nothing.
      if (width === after.width && height === after.height) return;
      const [x, y] = [position.x - after.position.x, position.y - after.position.y];
      const resize = (node: CanvasNode) => ({
        ...node,
        width,
        height,
        style,
        position: { x: node.position.x + x, y: node.position.y + y },
      });
      keepWayBack(canvas, () =>
        canvas.setNodes((nodes) => nodes.map((node) => (node.id === nodeId ? resize(node) : node))),
      );
    },
  };
}
