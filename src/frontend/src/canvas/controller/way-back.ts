import { offerUndo } from '#lib/window/offer-undo.js';
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { textOf } from '#shared/values/unknown-values.js';
import { _rtAbortMap } from '../actions/abort-map.js';
import { findFreedTurns, setBypassed } from '../history/memo/memo-turns.js';
import { boxOf } from '../surface/near-view.js';
import type { CanvasOps, Point } from './canvas-ops.js';
import { followAnswers, uncoverNews } from './go-on-after.js';
import { endInterruptedTurn } from './interrupted-turns.js';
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

/** Removes nodes for the user. */
export function deleteNodes(canvas: CanvasOps, nodeIds: string[]): void {
  removeNodes(canvas, nodeIds, { message: nameDeletion(nodeIds) });
}

export function nameDeletion({ length }: unknown[]): string {
  return length === 1 ? 'Deleted.' : `${length} nodes deleted.`;
}

/**
 * Whoever removes nodes, the conversation that they were a part of holds together, and the user may want them back with all
 * that they were joined to.
 */
export function removeNodes(canvas: CanvasOps, nodeIds: string[], { message }: { message: string }): void {
  const gone = new Set(nodeIds);
  const known = new Set(canvas.getNodes().map(({ id }) => id));
  const removed = canvas.getNodes().filter(({ id }) => gone.has(id));
  const cut = canvas.getEdges().filter(({ source, target }) => gone.has(source) || gone.has(target));
  const before = canvas.getNode(cut.find(({ source }) => !gone.has(source))?.source ?? '');
  const joints = joinAround({ nodes: canvas.getNodes(), edges: canvas.getEdges() }, gone);
  const freed = findFreedTurns(canvas.getNodes(), gone);
  const markFreed = (bypassed: boolean) =>
    canvas.setNodes((nodes) =>
      nodes.map((node) => (freed.has(node.id) ? setBypassed(node, bypassed) : node)),
    );
  canvas.keepDeleted(removed);
  canvas.removeNodes(nodeIds);
  if (joints.length > 0) canvas.setEdges((edges) => [...edges, ...joints]);
  if (freed.size > 0) markFreed(false);
  offerWayBack(canvas, message, () => {
    const isMissing = ({ id }: CanvasNode) => !canvas.getNode(id);
    // A question's answer has ended with it. Other answers go on, and write into their nodes again.
    const isWritten = ({ data: { turnId, cancelHandleId } }: CanvasNode) =>
      [turnId, cancelHandleId].some((id) => _rtAbortMap.has(textOf(id)));
    const back = removed
      .filter(isMissing)
      .map((node) => canvas.getEvenDeleted(node.id) ?? node)
      .map((node) => (isWritten(node) ? node : endInterruptedTurn(node, 'Deleted')))
      .map((node) => ({ ...node, position: moveAlong(node.position) }));
    canvas.setNodes((nodes) => [...nodes, ...back]);
    if (freed.size > 0) markFreed(true);
    canvas.setEdges((edges) => edges.filter((edge) => !joints.some(({ id }) => id === edge.id)));
    bringBack(canvas, cut);
    followAnswers(canvas, cut, known);
    uncoverNews(canvas, gone, known);
  });

  /** What the nodes hung on may have grown since, or have been moved with its conversation. */
  function moveAlong({ x, y }: Point): Point {
    const now = before && canvas.getNode(before.id);
    if (!now) return { x, y };
    const [from, to] = [boxOf(before), boxOf(now)];
    return { x: x + to.left - from.left, y: y + to.bottom - from.bottom };
  }
}

/** Those whose ends are still there. */
function bringBack(canvas: CanvasOps, cut: CanvasEdge[]): void {
  canvas.setEdges((edges) => [
    ...edges,
    ...cut.filter(
      ({ id, source, target }) =>
        !edges.some((edge) => edge.id === id) && canvas.getNode(source) && canvas.getNode(target),
    ),
  ]);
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
