import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CustomNodeDefinition } from '#shared/graph/custom-nodes.js';
import type { CanvasEdge, CanvasNode, GraphViewport } from '#shared/graph/graph-records.js';

export type CanvasState = {
  phase: 'loading' | 'ready' | 'failed';
  loadError: string | null;
  nodes: CanvasNode[];
  edges: CanvasEdge[];
  /** Where the user last looked; null before that, and then the view fits the whole graph. */
  viewport: GraphViewport | null;
  /** Nodes of a large graph that have yet to be drawn, and those that are outlines until the user comes near. */
  undrawnNodes: ReadonlySet<string>;
  outlinedNodes: ReadonlySet<string>;
  isFollowing: boolean;
  isInspectorOpen: boolean;
  runningTurns: number;
  /** The local model that is being loaded for a submission. */
  loadingModel: string | null;
  customNodes: CustomNodeDefinition[];
};

export type CanvasStore = StoreApi<CanvasState>;

export function createCanvasStore(): CanvasStore {
  return createStore<CanvasState>(() => ({
    phase: 'loading',
    loadError: null,
    nodes: [],
    edges: [],
    viewport: null,
    undrawnNodes: new Set(),
    outlinedNodes: new Set(),
    isFollowing: false,
    isInspectorOpen: false,
    runningTurns: 0,
    loadingModel: null,
    customNodes: [],
  }));
}
