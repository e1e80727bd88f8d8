import { offerUndo } from '#lib/window/offer-undo.js';
import type { CanvasOps } from './canvas-ops.js';
import { joinAround } from './join-around.js';

/** What can be taken back in each graph, the latest at the end. */
const steps = new WeakMap<CanvasOps, (() => void)[]>();

/** Lets Ctrl+Z take back what the user has just done. Returns what does so, once. */
export function keepWayBack(canvas: CanvasOps, takeBack: () => void): () => void {
  const known = steps.get(canvas) ?? [];
  steps.set(canvas, known);
  known.push(takeBack);
  return () => {
    const place = known.lastIndexOf(takeBack);
    if (place < 0) return;
    known.splice(place, 1);
    takeBack();
  };
}

/** For changes that are large, or not seen as they happen. Returns what ends the offer; Ctrl+Z still takes it back. */
export function offerWayBack(canvas: CanvasOps, message: string, takeBack: () => void): () => void {
  const undo = keepWayBack(canvas, () => {
    // The offer would stand there without effect after Ctrl+Z.
    endOffer();
    takeBack();
  });
  const endOffer = offerUndo(message, undo, { label: 'Take back' });
  return endOffer;
}

export function takeBackLast(canvas: CanvasOps): void {
  steps.get(canvas)?.pop()?.();
}

/** Removes nodes for the user, who may want them back with all that they were joined to. */
export function deleteNodes(canvas: CanvasOps, nodeIds: string[]): void {
  const [nodes, edges] = [canvas.getNodes(), canvas.getEdges()];
  const gone = new Set(nodeIds);
  const joints = joinAround({ nodes, edges }, gone);
  canvas.removeNodes(nodeIds);
  if (joints.length > 0) canvas.setEdges((now) => [...now, ...joints]);
  const isGone = ({ id }: { id: string }) => gone.has(id);
  const count = nodes.filter(isGone).length;
  offerWayBack(canvas, count === 1 ? 'Deleted.' : `${count} nodes deleted.`, () => {
    canvas.setNodes((now) => [
      ...now,
      ...nodes.filter(isGone).filter(({ id }) => !now.some((node) => node.id === id)),
    ]);
    canvas.setEdges((now) => [
      ...now.filter((edge) => !joints.some(({ id }) => id === edge.id)),
      ...edges.filter(
        ({ id, source, target }) =>
          (gone.has(source) || gone.has(target)) &&
          !now.some((edge) => edge.id === id) &&
          canvas.getNode(source) &&
          canvas.getNode(target),
      ),
    ]);
  });
}

/** Puts nodes back to where they were; those that came since stay. */
export function restorePlaces(
  canvas: CanvasOps,
  places: ReadonlyMap<string, { x: number; y: number }>,
): void {
  canvas.setNodes((nodes) =>
    nodes.map((node) => {
      const position = places.get(node.id);
      return position ? { ...node, position } : node;
    }),
  );
}
