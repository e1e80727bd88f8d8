import { OFFERED_MS } from '#lib/window/offer-undo.js';
import { showToast } from '#lib/window/toast.js';
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { textOf } from '#shared/values/unknown-values.js';
import { forgetTurns } from '../../archived-memories/forget-turns.js';
import { _rtAbortMap } from '../actions/abort-map.js';
import { findFreedTurns, setBypassed } from '../history/memo/memo-turns.js';
import { boxOf } from '../surface/near-view.js';
import type { CanvasOps, Point } from './canvas-ops.js';
import { noteDeletedParts } from './deleted-parts.js';
import { followAnswers, uncoverNews } from './go-on-after.js';
import { endInterruptedTurn, isUnderWay } from './interrupted-turns.js';
import { joinAround } from './join-around.js';
import { type Graph, mergeChanges } from './merge-changes.js';
import { keepWayBack, offerWayBack, wayBackToPlaces } from './way-back.js';

type Item = { id: string; selected?: boolean };

/**
 * Makes a change for the user, who can take back all of it by Ctrl+Z, whatever it adds, alters, moves or removes. Large changes,
 * and those that are not seen as they happen, come with a message that offers it too. Returns what ends that offer.
 */
export function changeForUser(
  canvas: CanvasOps,
  change: () => void,
  message?: string,
  onTakenBack?: () => unknown,
): () => void {
  const before = readGraph(canvas);
  change();
  const bringBack = wayBackTo(canvas, before);
  const takeBack = () => {
    bringBack();
    void onTakenBack?.();
  };
  if (message) return offerWayBack(canvas, message, takeBack);
  keepWayBack(canvas, takeBack);
  return () => {};
}

/** Removes edges for the user, who can take it back. */
export function deleteEdges(canvas: CanvasOps, isGone: (edge: CanvasEdge) => boolean): void {
  if (!canvas.getEdges().some(isGone)) return;
  changeForUser(canvas, () => canvas.setEdges((edges) => edges.filter((edge) => !isGone(edge))));
}

/** Removes nodes for the user, also from their memory, and tells it. */
export function deleteNodes(
  canvas: CanvasOps,
  nodeIds: string[],
  { deletion = nameDeletion(nodeIds), onReturn }: { deletion?: string; onReturn?: () => void } = {},
): void {
  const remember = forgetTurns(canvas, nodeIds);
  const message = remember ? `${deletion} Your memory forgets what was said there.` : deletion;
  removeNodes(canvas, nodeIds, {
    message,
    onTakenBack() {
      onReturn?.();
      return remember?.();
    },
  });
}

/** Whoever removes nodes, the conversation that they were a part of holds together. */
export function removeNodes(
  canvas: CanvasOps,
  nodeIds: string[],
  { message, onTakenBack }: { message: string; onTakenBack?: () => unknown },
): void {
  changeForUser(canvas, () => takeOut(canvas, nodeIds), message, onTakenBack);
}

/** For good: what led to these nodes leads on to what came after them. */
export function takeOut(canvas: CanvasOps, nodeIds: string[]): void {
  const gone = new Set(nodeIds);
  const joints = joinAround(readGraph(canvas), gone);
  const freed = findFreedTurns(canvas.getNodes(), gone);
  canvas.removeNodes(nodeIds);
  if (joints.length > 0) canvas.setEdges((edges) => [...edges, ...joints]);
  if (freed.size === 0) return;
  canvas.setNodes((nodes) => nodes.map((node) => (freed.has(node.id) ? setBypassed(node, false) : node)));
}

function nameDeletion({ length }: unknown[]): string {
  return length === 1 ? 'Deleted.' : `${length} nodes deleted.`;
}

function readGraph(canvas: CanvasOps): Graph {
  return { nodes: canvas.getNodes(), edges: canvas.getEdges() };
}

/** What undoes all that has just led from that graph to the present one. What changes from now on stays, but for places. */
function wayBackTo(canvas: CanvasOps, before: Graph): () => void {
  const after = readGraph(canvas);
  const known = new Set([...before.nodes, ...after.nodes].map(({ id }) => id));
  const added = new Set(without(after.nodes, before.nodes).map(({ id }) => id));
  const bringBack = keepRemoved(canvas, before, after);
  const putBack = wayBackToPlaces(canvas, findMoved(before, after));
  return () => {
    const now = readGraph(canvas);
    const hasAnswer = without(now.edges, after.edges).some(({ source }) => added.has(source));
    if (hasAnswer || now.nodes.some((node) => added.has(node.id) && isUnderWay(node))) {
      showToast('What you added stays: the conversation has gone on from there.');
      return;
    }
    const { nodes: old, cut } = bringBack();
    canvas.setNodes((nodes) => restore(nodes, old, after.nodes));
    canvas.setEdges((edges) =>
      restore(edges, before.edges, after.edges).filter(
        ({ source, target }) => canvas.getNode(source) && canvas.getNode(target),
      ),
    );
    putBack();
    followAnswers(canvas, cut, known);
    const back = without(canvas.getNodes(), now.nodes);
    uncoverNews(canvas, new Set(back.map(({ id }) => id)), known);
    // The user may have written in them since. By Ctrl+Z they would never come to what they did before.
    const gone = without(now.nodes, canvas.getNodes());
    const action = { label: 'Take back', onClick: wayBackTo(canvas, now) };
    if (gone.length > 0) showToast(nameDeletion(gone), OFFERED_MS, 'info', action);
  };
}

/** Returns what gives the nodes from before, with all that was written since to those that were removed, and their edges. */
function keepRemoved(canvas: CanvasOps, before: Graph, after: Graph) {
  const removed = new Map(without(before.nodes, after.nodes).map((node) => [node.id, node]));
  const cut = before.edges.filter(({ source, target }) => removed.has(source) || removed.has(target));
  const hungOn = canvas.getNode(cut.find(({ source }) => !removed.has(source))?.source ?? '');
  canvas.keepDeleted([...removed.values()]);
  noteDeletedParts(canvas, [...removed.values()]);

  return () => ({ nodes: before.nodes.map((node) => (removed.has(node.id) ? complete(node) : node)), cut });

  function complete(removedNode: CanvasNode): CanvasNode {
    const node = canvas.getEvenDeleted(removedNode.id) ?? removedNode;
    const { turnId, cancelHandleId } = node.data;
    // A question's answer has ended with it. Other answers go on, and write into their nodes again.
    const isWritten = [turnId, cancelHandleId].some((id) => _rtAbortMap.has(textOf(id)));
    return {
      ...(isWritten ? node : endInterruptedTurn(node, 'Deleted')),
      position: moveAlong(node.position),
    };
  }

  /** What the nodes hung on may have grown since, or have been moved with its conversation. */
  function moveAlong({ x, y }: Point): Point {
    const now = hungOn && canvas.getNode(hungOn.id);
    if (!now) return { x, y };
    const [from, to] = [boxOf(hungOn), boxOf(now)];
    return { x: x + to.left - from.left, y: y + to.bottom - from.bottom };
  }
}

function findMoved(before: Graph, after: Graph): ReadonlyMap<string, Point> {
  const places = new Map(after.nodes.map(({ id, position }) => [id, position]));
  const moved = before.nodes.filter(({ id, position }) => {
    const place = places.get(id);
    return place && (place.x !== position.x || place.y !== position.y);
  });
  return new Map(moved.map(({ id, position }) => [id, position]));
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
