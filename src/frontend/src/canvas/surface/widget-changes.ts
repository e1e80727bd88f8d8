import type { EdgeChangeset, NodeChangeset, OnMoveEnd } from '@xyflow/react';
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import type { GraphController } from '../controller/graph-controller.js';

/** What the widget tells of itself: a graph that was only looked at needs no save. */
const PASSING_CHANGES = new Set(['select', 'dimensions']);

type Changes = Iterable<{ type: string; resizing?: boolean }>;

export function applyNodeChanges(
  { store, noteChange }: GraphController,
  makeRoom: (before: CanvasNode[], nodes: CanvasNode[]) => CanvasNode[],
  keepPlaces: (changes: NodeChangeset<CanvasNode>) => void,
) {
  return (changes: NodeChangeset<CanvasNode>) => {
    keepPlaces(changes);
    store.setState(({ nodes }) => {
      const changed = changes.applyTo(nodes);
      return { nodes: hasNewSizes(changes) ? makeRoom(nodes, changed) : changed };
    });
    if (isEdit(changes)) noteChange();
  };
}

export function applyEdgeChanges({ store, noteChange }: GraphController) {
  return (changes: EdgeChangeset<CanvasEdge>) => {
    store.setState(({ edges }) => ({ edges: changes.applyTo(edges) }));
    if (isEdit(changes)) noteChange();
  };
}

export function keepViewport({ store, noteChange }: GraphController): OnMoveEnd {
  return (event, viewport) => {
    // A graph without a view of its own is fitted to the window as it opens, which is nothing to save.
    const isFirstFit = !event && !store.getState().viewport;
    store.setState({ viewport });
    if (!isFirstFit) noteChange();
  };
}

function hasNewSizes(changes: Changes): boolean {
  for (const { type } of changes) if (type === 'dimensions') return true;
  return false;
}

function isEdit(changes: Changes): boolean {
  // The user's own resizing is told as a change of dimensions too.
  for (const { type, resizing } of changes) {
    if (!PASSING_CHANGES.has(type) || resizing !== undefined) return true;
  }
  return false;
}
