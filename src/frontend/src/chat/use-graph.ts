import { useEffect, useState } from 'react';
import { useController } from '../canvas/controller/canvas-context.js';

/** An answer of a local model changes the graph with every word, faster than anybody reads. */
const INTERVAL_MS = 50;

/** The whole graph as it has been a moment ago. */
export function useGraph() {
  const { store } = useController();
  const [graph, setGraph] = useState(() => store.getState());

  useEffect(() => {
    let isPlanned = false;
    let timer: number | undefined;
    let shownAt = 0;
    function update(): void {
      isPlanned = false;
      shownAt = performance.now();
      setGraph(store.getState());
    }
    update();
    const unsubscribe = store.subscribe((state, before) => {
      if (isPlanned || (state.nodes === before.nodes && state.edges === before.edges)) return;
      isPlanned = true;
      const waitMs = shownAt + INTERVAL_MS - performance.now();
      // The user's own changes show before the next key is pressed, but only once all of them are made.
      if (waitMs > 0) timer = window.setTimeout(update, waitMs);
      else queueMicrotask(update);
    });
    return () => {
      unsubscribe();
      clearTimeout(timer);
    };
  }, [store]);

  return graph;
}
