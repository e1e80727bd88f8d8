import { useToasts } from '#lib/window/toast.js';
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import type { CanvasOps } from './canvas-ops.js';
import { createCanvasStore } from './canvas-state.js';
import { createCanvasOps } from './create-canvas-ops.js';

/** A graph to try submitters and arrivals on, without a browser or a server. What toasts say is recorded. */
export function createTestCanvas({ nodes = [], edges = [] }: { nodes?: CanvasNode[]; edges?: CanvasEdge[] }) {
  const store = createCanvasStore();
  store.setState({ phase: 'ready', nodes, edges });
  const toasts: string[] = [];
  useToasts.subscribe((shown, before) => {
    for (const toast of shown) if (!before.includes(toast)) toasts.push(toast.message);
  });
  const turns: Promise<void>[] = [];
  const canvas: CanvasOps = {
    ...createCanvasOps({
      graphId: 'test-graph',
      projectId: 'test-project',
      store,
      getView: () => null,
      noteChange: () => {},
      saveNow: async () => {},
      async runTurn(turn) {
        const running = turn();
        turns.push(running);
        await running;
      },
    }),
    settle: async () => {},
    followNode: () => {},
    showNode: () => {},
  };
  return {
    canvas,
    store,
    toasts,
    /** Waits for all submissions that have been started, those that others started included. */
    async untilTurnsEnd() {
      for (const turn of turns) await turn;
    },
  };
}
