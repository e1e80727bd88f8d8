import { offerUndo } from '#lib/window/offer-undo.js';
import type { CanvasOps, Point } from './canvas-ops.js';
import { uncoverNews } from './go-on-after.js';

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

/** What puts nodes back to where they were. Those that come from now on stay where nothing covers them. */
export function wayBackToPlaces(canvas: CanvasOps, places: ReadonlyMap<string, Point>): () => void {
  const known = new Set(canvas.getNodes().map(({ id }) => id));
  return () => {
    canvas.setNodes((nodes) =>
      nodes.map((node) => {
        const position = places.get(node.id);
        return position ? { ...node, position } : node;
      }),
    );
    uncoverNews(canvas, new Set(places.keys()), known);
  };
}
