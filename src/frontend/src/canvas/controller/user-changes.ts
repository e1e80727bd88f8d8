import { OFFERED_MS } from '#lib/window/offer-undo.js';
import { showToast } from '#lib/window/toast.js';
import type { CanvasEdge } from '#shared/graph/graph-records.js';
import type { CanvasOps } from './canvas-ops.js';
import { uncoverNews } from './go-on-after.js';
import { isUnderWay } from './interrupted-turns.js';
import { type Graph, mergeChanges } from './merge-changes.js';
import { keepWayBack, nameDeletion, offerWayBack } from './way-back.js';

type Item = { id: string; selected?: boolean };

/**
 * Makes a change for the user, who can take back all of it by Ctrl+Z, whatever it adds, alters or replaces. Large changes, and
 * those that are not seen as they happen, come with a message that offers it too.
 */
export function changeForUser(canvas: CanvasOps, change: () => void, message?: string): void {
  const before = readGraph(canvas);
  change();
  const takeBack = wayBackTo(canvas, before);
  if (message) offerWayBack(canvas, message, takeBack);
  else keepWayBack(canvas, takeBack);
}

/** Removes edges for the user, who can take it back. */
export function deleteEdges(canvas: CanvasOps, isGone: (edge: CanvasEdge) => boolean): void {
  if (!canvas.getEdges().some(isGone)) return;
  changeForUser(canvas, () => canvas.setEdges((edges) => edges.filter((edge) => !isGone(edge))));
}

function readGraph(canvas: CanvasOps): Graph {
  return { nodes: canvas.getNodes(), edges: canvas.getEdges() };
}

/** What undoes all that has just led from that graph to the present one. What changes from now on stays. */
function wayBackTo(canvas: CanvasOps, before: Graph): () => void {
  const after = readGraph(canvas);
  const known = new Set([...before.nodes, ...after.nodes].map(({ id }) => id));
  const added = new Set(without(after.nodes, before.nodes).map(({ id }) => id));
  const removed = new Set(without(before.nodes, after.nodes));
  canvas.keepDeleted([...removed]);
  return () => {
    const now = readGraph(canvas);
    const hasAnswer = without(now.edges, after.edges).some(({ source }) => added.has(source));
    if (hasAnswer || now.nodes.some((node) => added.has(node.id) && isUnderWay(node))) {
      showToast('What you added stays: the conversation has gone on from there.');
      return;
    }
    const old = before.nodes.map((node) => (removed.has(node) && canvas.getEvenDeleted(node.id)) || node);
    canvas.setNodes((nodes) => restore(nodes, old, after.nodes));
    canvas.setEdges((edges) =>
      restore(edges, before.edges, after.edges).filter(
        ({ source, target }) => canvas.getNode(source) && canvas.getNode(target),
      ),
    );
    const back = without(canvas.getNodes(), now.nodes);
    uncoverNews(canvas, new Set(back.map(({ id }) => id)), known);
    // The user may have written in them since. By Ctrl+Z they would never come to what they did before.
    const gone = without(now.nodes, canvas.getNodes());
    const action = { label: 'Take back', onClick: wayBackTo(canvas, now) };
    if (gone.length > 0) showToast(nameDeletion(gone), OFFERED_MS, 'info', action);
  };
}

/** The present items, as they were before a change that ended with `after`, with all that others have changed since. */
function restore<Listed extends Item>(now: Listed[], before: Listed[], after: Listed[]): Listed[] {
  const [old, changed] = [new Set(before), new Set(after)];
  const touched = new Set(
    [...before.filter((item) => !changed.has(item)), ...after.filter((item) => !old.has(item))].map(
      ({ id }) => id,
    ),
  );
  const added = new Set(without(after, before).map(({ id }) => id));
  const select = (items: Listed[]) => items.filter(({ id }) => touched.has(id) && !added.has(id));
  const restored = mergeChanges(select(after), select(now), select(before));
  const back = new Map(restored.map((item) => [item.id, item]));
  return [
    ...now.flatMap((item) => (touched.has(item.id) ? (back.get(item.id) ?? []) : item)),
    ...without(restored, now),
  ];
}

function without<Listed extends Item>(items: Listed[], others: Listed[]): Listed[] {
  const ids = new Set(others.map(({ id }) => id));
  return items.filter(({ id }) => !ids.has(id));
}
