import { useEffect, useState } from 'react';
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { useController } from '../../../controller/canvas-context.js';

const SUMMARY_INTERVAL_MS = 250;

/**
 * Something small that is worked out from the whole graph, such as what stands before a node. A streaming answer
 * changes the graph with every word, so the work is done again only now and then, and the component is drawn again only
 * when the result differs. `summarize` must keep its identity.
 */
export function useGraphSummary<Summary>(
  summarize: (nodes: CanvasNode[], edges: CanvasEdge[]) => Summary,
): Summary {
  const { store } = useController();
  const [summary, setSummary] = useState(() => read());

  function read(): Summary {
    const { nodes, edges } = store.getState();
    return summarize(nodes, edges);
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: read depends on just these two
  useEffect(() => {
    let timer: number | undefined;
    function update(): void {
      timer = undefined;
      const next = read();
      setSummary((shown) => (JSON.stringify(shown) === JSON.stringify(next) ? shown : next));
    }
    update();
    const unsubscribe = store.subscribe((state, before) => {
      if (state.nodes === before.nodes && state.edges === before.edges) return;
      timer ??= window.setTimeout(update, SUMMARY_INTERVAL_MS);
    });
    return () => {
      unsubscribe();
      clearTimeout(timer);
    };
  }, [store, summarize]);

  return summary;
}
