import type { ShowToast } from '../../app/use-toasts.js';
import { onGraphInvalidated } from '../graph/graph-cache.js';
import { createGraphController, type GraphController } from './graph-controller.js';

const openGraphs = new Map<string, GraphController>();

/** The graph as it is in memory while it is shown or turns run in it, else freshly loaded. */
export function openGraph(options: { graphId: string; projectId: string; showToast: ShowToast }) {
  const { graphId } = options;
  const open = openGraphs.get(graphId);
  if (open) return open;
  const controller = createGraphController({ ...options, onClosed: () => openGraphs.delete(graphId) });
  openGraphs.set(graphId, controller);
  void controller.load();
  return controller;
}

// A deleted graph would come back with the next save.
onGraphInvalidated((graphId) => openGraphs.get(graphId)?.close());
