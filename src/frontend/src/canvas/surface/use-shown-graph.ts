import { useMemo } from 'react';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { listOf } from '#shared/values/unknown-values.js';
import { useCanvasState } from '../controller/canvas-context.js';
import { findStillTold, isTelling } from '../history/memo/left-out.js';
import { decorateNodes } from './decorate-nodes.js';
import { toWidgetEdge, toWidgetNode } from './widget-items.js';

/** The part of the graph that is drawn by now, with the looks that follow from the graph. */
export function useShownGraph() {
  const nodes = useCanvasState((state) => state.nodes);
  const storedEdges = useCanvasState((state) => state.edges);
  const edges = useMemo(() => storedEdges.map(toWidgetEdge), [storedEdges]);
  const talk = nodes.flatMap(describeForMemos).join('\n');
  // Nodes change with each word of an answer.
  // biome-ignore lint/correctness/useExhaustiveDependencies: `talk` has all that counts of the nodes
  const stillTold = useMemo(() => findStillTold(nodes, storedEdges), [talk, storedEdges]);
  const undrawn = useCanvasState((state) => state.undrawnNodes);
  return useMemo(() => {
    const decorated = decorateNodes(nodes, edges, stillTold).map(toWidgetNode);
    if (undrawn.size === 0) return { nodes: decorated, edges };
    return {
      nodes: decorated.filter(({ id }) => !undrawn.has(id)),
      edges: edges.filter(({ source, target }) => !undrawn.has(source) && !undrawn.has(target)),
    };
  }, [nodes, edges, stillTold, undrawn]);
}

/** What decides which turns a memo stands for everywhere. */
function describeForMemos(node: CanvasNode): string[] {
  const { id, data } = node;
  const replaced = listOf(data.replacesNodes).join(' ');
  const tells = isTelling(node);
  return replaced || data.bypassed || tells ? [`${id} ${Boolean(data.bypassed)} ${tells} ${replaced}`] : [];
}
