import { useMemo } from 'react';
import { useCanvasState } from '../controller/canvas-context.js';
import { decorateNodes } from './decorate-nodes.js';
import { toWidgetEdge, toWidgetNode } from './widget-items.js';

/** The part of the graph that is drawn by now, with the looks that follow from the graph. */
export function useShownGraph() {
  const nodes = useCanvasState((state) => state.nodes);
  const storedEdges = useCanvasState((state) => state.edges);
  const edges = useMemo(() => storedEdges.map(toWidgetEdge), [storedEdges]);
  const undrawn = useCanvasState((state) => state.undrawnNodes);
  return useMemo(() => {
    const decorated = decorateNodes(nodes, edges).map(toWidgetNode);
    if (undrawn.size === 0) return { nodes: decorated, edges };
    return {
      nodes: decorated.filter(({ id }) => !undrawn.has(id)),
      edges: edges.filter(({ source, target }) => !undrawn.has(source) && !undrawn.has(target)),
    };
  }, [nodes, edges, undrawn]);
}
