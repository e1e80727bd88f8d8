import type { CanvasNode, SavedGraph } from '../../../../shared/graph/graph-records.js';
import { errorMessage } from '../../../../shared/records.js';
import type { WindowEvents } from '../../lib/window-events.js';
import { forgetRecentSave, GRAPH_CACHE_PREFIX } from '../graph/graph-cache.js';
import { loadGraph } from '../graph/graph-store.js';

type Options = {
  graphId: string;
  getNodes: () => CanvasNode[];
  /** False while this window has changes of its own, which a reload would lose. */
  mayReplace: () => boolean;
  replace: (graph: SavedGraph) => void;
};

/** Takes over what other windows, or the server itself, have made of the graph. */
export function startWindowSync({ graphId, getNodes, mayReplace, replace }: Options): () => void {
  async function reload(isNew: (graph: SavedGraph) => boolean): Promise<void> {
    forgetRecentSave(graphId);
    try {
      const graph = await loadGraph(graphId);
      if (graph?.nodes && mayReplace() && isNew(graph)) replace({ ...graph, edges: graph.edges ?? [] });
    } catch (error) {
      console.warn(`[NodeCanvas] Could not follow a change of the graph: ${errorMessage(error)}`);
    }
  }

  function onStorage({ key }: StorageEvent): void {
    if (key === GRAPH_CACHE_PREFIX + graphId) void reload(() => true);
  }

  function onGraphUpdated(event: Event): void {
    const { detail } = event as CustomEvent<WindowEvents['vesk-graph-updated']>;
    if (detail?.graphId && detail.graphId !== graphId) return;
    void reload(({ nodes }) => summarise(nodes) !== summarise(getNodes()));
  }

  window.addEventListener('storage', onStorage);
  window.addEventListener('vesk-graph-updated', onGraphUpdated);
  return () => {
    window.removeEventListener('storage', onStorage);
    window.removeEventListener('vesk-graph-updated', onGraphUpdated);
  };
}

/** What of the nodes counts as a change. */
function summarise(nodes: CanvasNode[]): string {
  return JSON.stringify(
    nodes.map(({ id, position, data }) => ({ id, position, data: { ...data, imagePreview: undefined } })),
  );
}
