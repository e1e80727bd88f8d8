import { GRAPH_CACHE_PREFIX } from '#lib/window/graph-copies.js';
import { onReturn } from '#lib/window/on-return.js';
import { nameInProfile } from '#lib/window/window-profile.js';
import type { CanvasNode, SavedGraph } from '#shared/graph/graph-records.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { forgetRecentSave, onGraphSaved, SAVED_PREFIX } from '../graph/graph-cache.js';
import { isBeingSaved } from '../graph/graph-saves.js';
import { loadGraph } from '../graph/graph-store.js';
import { summarise } from './merge-changes.js';

type Options = {
  graphId: string;
  getNodes: () => CanvasNode[];
  /** The graph as this window and the others last had it in common; another object after each save. */
  getCommon: () => SavedGraph;
  whenLoaded: () => Promise<void>;
  takeOver: (graph: SavedGraph) => void;
};

const RETRY_MS = 5000;

/** Takes over what other windows have made of the graph, and other computers. */
export function startWindowSync({ graphId, getNodes, getCommon, whenLoaded, takeOver }: Options): () => void {
  let retry: ReturnType<typeof setTimeout> | undefined;
  let isStopped = false;
  /** While our own state is on its way to the server, it passes for the newest one, and hides what came from elsewhere. */
  let isNewsHidden = false;

  async function reload(isNew: (graph: SavedGraph) => boolean): Promise<void> {
    try {
      await whenLoaded();
      const common = getCommon();
      forgetRecentSave(graphId);
      const graph = await loadGraph(graphId);
      // What was saved here meanwhile may be missing in the answer, and would pass for deleted elsewhere.
      if (common !== getCommon()) await reload(isNew);
      else if (graph?.nodes && isNew(graph)) takeOver(graph);
    } catch (error) {
      console.warn(`[NodeCanvas] Could not follow a change of the graph: ${errorMessage(error)}`);
      // Nobody would tell of it again.
      clearTimeout(retry);
      if (!isStopped) retry = setTimeout(() => void reload(isOther), RETRY_MS);
    }
  }

  const isOther = ({ nodes }: SavedGraph) => summarise(nodes) !== summarise(getNodes());

  function onStorage({ key, newValue }: StorageEvent): void {
    const isChanged = key === nameInProfile(GRAPH_CACHE_PREFIX + graphId);
    const isSaved = key === nameInProfile(SAVED_PREFIX + graphId) && newValue;
    if (!isChanged && !isSaved) return;
    isNewsHidden ||= isBeingSaved(graphId);
    void reload(isChanged ? () => true : isOther);
  }
  const stopListening = onGraphSaved((savedId) => {
    if (savedId !== graphId || !isNewsHidden) return;
    isNewsHidden = false;
    void reload(() => true);
  });

  const stopLooking = onReturn(() => void reload(isOther));

  window.addEventListener('storage', onStorage);
  return () => {
    stopListening();
    stopLooking();
    isStopped = true;
    clearTimeout(retry);
    window.removeEventListener('storage', onStorage);
  };
}
