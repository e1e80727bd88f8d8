/*
 * Builds the operations through which other code reads and changes one graph. Reads come straight
 * from the store, and changes to its lists go through `setNodes` and `setEdges`, which report them
 * to `noteChange`. What needs the screen asks `getView` at each call, since the canvas may come
 * and go, and otherwise falls back on the stored viewport or does nothing. Deleted nodes are kept
 * in a map beside the store, so late writes still reach them.
 */
import type { CanvasNode, GraphViewport } from '#shared/graph/graph-records.js';
import { findViewOnReturn } from '../surface/show-new-node.js';
import type { CanvasOps, Point } from './canvas-ops.js';
import type { CanvasStore } from './canvas-state.js';
import type { CanvasView } from './canvas-view.js';
import { findFreeY } from './free-slot.js';

type Options = {
  graphId: string;
  projectId: string;
  store: CanvasStore;
  getView: () => CanvasView | null;
  /** Called after every change of the lists. */
  noteChange: () => void;
  saveNow: () => Promise<void>;
  runTurn: CanvasOps['runTurn'];
};

export function createCanvasOps({ store, getView, noteChange, ...given }: Options): CanvasOps {
  const { getState, setState } = store;
  const getNode: CanvasOps['getNode'] = (nodeId) => getState().nodes.find(({ id }) => id === nodeId);

  /** What the user may want back, as it would be by now. */
  const deleted = new Map<string, CanvasNode>();

  const getViewport = () => getView()?.getViewport() ?? getState().viewport ?? { x: 0, y: 0, zoom: 1 };

  // Identity decides whether anything changed: `change` returns the same array for "nothing to do"
  // and a new one otherwise. An array altered in place would reach neither subscribers nor
  // `noteChange`.
  const setNodes: CanvasOps['setNodes'] = (change) => {
    const nodes = change(getState().nodes);
    if (nodes === getState().nodes) return;
    setState({ nodes });
    noteChange();
  };

  const setEdges: CanvasOps['setEdges'] = (change) => {
    const edges = change(getState().edges);
    if (edges === getState().edges) return;
    setState({ edges });
    noteChange();
  };

  /** While the canvas is not on the screen: the user finds the node on their return. */
  function showOnReturn(nodeId: string): void {
    const node = getNode(nodeId);
    if (!node) return;
    setState({ viewport: findViewOnReturn(node, getViewport()) });
    noteChange();
  }

  return {
    ...given,
    getNodes: () => getState().nodes,
    getEdges: () => getState().edges,
    getNode,
    setNodes,
    setEdges,
    updateNodeData(nodeId, fields) {
      // The merge is shallow: a nested object in `fields` replaces the old one whole.
      const update = (node: CanvasNode) => ({ ...node, data: { ...node.data, ...fields } });
      const lost = deleted.get(nodeId);
      if (getNode(nodeId)) {
        setNodes((nodes) => nodes.map((node) => (node.id === nodeId ? update(node) : node)));
      } else if (lost) {
        deleted.set(nodeId, update(lost));
      }
    },
    removeNodes(nodeIds) {
      const gone = new Set(nodeIds);
      // Edges go first, so that no subscriber sees an edge whose node is already gone.
      setEdges((edges) => edges.filter(({ source, target }) => !gone.has(source) && !gone.has(target)));
      setNodes((nodes) => nodes.filter(({ id }) => !gone.has(id)));
    },
    keepDeleted(nodes) {
      for (const node of nodes) deleted.set(node.id, node);
    },
    // The live node wins, because a node's entry stays in the map even after the node is restored.
    getEvenDeleted: (nodeId) => getNode(nodeId) ?? deleted.get(nodeId),
    onDeletion(nodeId, act) {
      // Stops before it acts, so `act` runs once even if it changes the nodes itself. If the node
      // is already missing, `act` waits for the next change of the list.
      const stop = store.subscribe(({ nodes }, before) => {
        if (nodes === before.nodes || nodes.some(({ id }) => id === nodeId)) return;
        stop();
        act();
      });
      return stop;
    },
    measure(nodeId) {
      const { width, height } = getNode(nodeId)?.measured ?? {};
      return width && height ? { width, height } : undefined;
    },
    remeasure: (nodeId) => getView()?.remeasure(nodeId),
    settle: waitTwoFrames,
    findFreeY: (x, preferredY, width, height, gap) =>
      findFreeY(getState().nodes, { x, preferredY, width, height, gap }),
    followNode(nodeId, reason) {
      const view = getView();
      if (view) view.followNode(nodeId, reason);
      else showOnReturn(nodeId);
    },
    showNode(nodeId, options) {
      const view = getView();
      if (view) view.showNode(nodeId, options);
      else showOnReturn(nodeId);
    },
    focusInput: (nodeId, options) => getView()?.focusInput(nodeId, options),
    isFollowing: () => getState().isFollowing,
    showAll() {
      const view = getView();
      if (view) view.showAll();
      // The canvas begins with the whole graph then.
      else setState({ viewport: null });
    },
    getViewCenter: () => getView()?.getCenter() ?? findPlaceInSight(getViewport()),
    toCanvasPosition: (point) => getView()?.toCanvasPosition(point) ?? point,
    getViewport,
    isProcessing: () => getState().runningTurns > 0,
    setLoadingModel: (loadingModel) => setState({ loadingModel }),
    getCustomNodes: () => getState().customNodes,
  };
}

/** While the canvas is not on the screen: what the user will see there on their return. */
function findPlaceInSight({ x, y, zoom }: GraphViewport): Point {
  // Turns the window point (400, 300) into canvas coordinates: with x -200, y 100 and zoom 2 it
  // gives (300, 100).
  return { x: (400 - x) / zoom, y: (300 - y) / zoom };
}

/** A hidden window draws no frames, and an answer must not wait until the user comes back. */
function waitTwoFrames(): Promise<void> {
  // Whichever comes first resolves, the second frame or 150 ms. One frame would not do, as its
  // callback runs before that frame is laid out and painted.
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, 150);
    requestAnimationFrame(() =>
      requestAnimationFrame(() => {
        clearTimeout(timer);
        resolve();
      }),
    );
  });
}
