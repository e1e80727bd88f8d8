import { keepGrowingTexts } from '#lib/markdown/growing-texts.js';
import { beforePageEnds, holdPageBack } from '#lib/server/last-work.js';
import { onGraphInvalidated } from '../graph/graph-cache.js';
import { isAnythingOnlyHere, whenSent } from '../graph/graph-saves.js';
import type { CanvasOps } from './canvas-ops.js';
import type { CanvasStore } from './canvas-state.js';
import { createGraphController, type GraphController } from './graph-controller.js';

const openGraphs = new Map<string, GraphController>();

/** The graph as it is in memory while it is shown or turns run in it, else freshly loaded. */
export function openGraph(options: { graphId: string; projectId: string }) {
  const { graphId } = options;
  const open = openGraphs.get(graphId);
  if (open) return open;
  const controller = createGraphController({ ...options, onClosed: () => openGraphs.delete(graphId) });
  openGraphs.set(graphId, controller);
  void controller.load();
  return controller;
}

/** Changes a graph that need not be on the screen, and saves it. Rejects where it cannot be loaded. */
export async function changeGraph<Result>(
  place: { graphId: string; projectId: string },
  change: (canvas: CanvasOps) => Result,
): Promise<Result> {
  const { store, canvas, hold } = openGraph(place);
  const release = hold();
  try {
    await untilLoaded(store);
    const result = change(canvas);
    await canvas.saveNow();
    return result;
  } finally {
    release();
  }
}

function untilLoaded(store: CanvasStore): Promise<void> {
  return new Promise((resolve, reject) => {
    const stop = store.subscribe(look);
    look();

    function look(): void {
      const { phase, loadError } = store.getState();
      if (phase === 'loading') return;
      stop();
      if (phase === 'ready') resolve();
      else reject(new Error(loadError ?? 'The canvas could not be loaded'));
    }
  });
}

// A deleted graph would come back with the next save.
onGraphInvalidated((graphId) => openGraphs.get(graphId)?.close());

/** The local copies are written before the page is gone, even when the requests do not get through. */
async function saveAll(): Promise<void> {
  keepGrowingTexts();
  for (const { flush } of openGraphs.values()) void flush();
  await whenSent();
}

beforePageEnds(saveAll);
window.addEventListener('beforeunload', () => void saveAll());
// The largest graphs have no room in local storage.
holdPageBack(isAnythingOnlyHere);
