import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { ToolTurn } from '../tool-types.js';

/** A graph as it was last saved, as far as the assistant's tools read it. */
export type FoundGraph = { graphId: string; nodes: GraphNode[]; edges: GraphEdge[] };

export type GraphNode = {
  id: string;
  type: string;
  /** Missing in a node that has no place. */
  x?: number;
  y?: number;
  data: JsonRecord;
};

type GraphEdge = { source: string; target: string };

/** Each graph is a file, and a profile may have thousands. */
const MAX_SEARCHED_GRAPHS = 25;

/** Finds the graph that a tool is about. What cannot be read counts as not there. */
export function createGraphFinder({
  memoryManager,
}: {
  memoryManager: Pick<MemoryManager, 'loadGraphDefinition' | 'listGraphDefinitions' | 'noteNodes'>;
}) {
  /** The graph that the user has open, whether it holds what is looked for or not. */
  async function findViewGraph({ viewContext }: ToolTurn): Promise<FoundGraph | null> {
    const graphId = textOf(viewContext.graphId);
    return graphId ? loadGraph(graphId) : null;
  }

  async function findGraphContainingNode(nodeId: string): Promise<FoundGraph | null> {
    for await (const graph of loadSavedGraphs()) if (findNode(graph, nodeId)) return loadGraph(graph.graphId);
    return null;
  }

  /** The graph with the most nodes is taken for the one that the user works on. */
  async function findMostRecentGraph(): Promise<FoundGraph | null> {
    let largest: FoundGraph | null = null;
    for await (const graph of loadSavedGraphs()) {
      if (graph.nodes.length > (largest?.nodes.length ?? 0)) largest = graph;
    }
    return largest && loadGraph(largest.graphId);
  }

  async function* loadSavedGraphs() {
    const graphIds = await memoryManager.listGraphDefinitions().catch(() => []);
    for (const graphId of graphIds.slice(0, MAX_SEARCHED_GRAPHS)) {
      const graph = await readGraph(graphId);
      if (graph) yield graph;
    }
  }

  /** What of it is private, the answer to the user may repeat. */
  async function loadGraph(graphId: string): Promise<FoundGraph | null> {
    const graph = await readGraph(graphId);
    if (graph) await memoryManager.noteNodes(graphId, graph.nodes);
    return graph;
  }

  async function readGraph(graphId: string): Promise<FoundGraph | null> {
    const graph = recordOf(await memoryManager.loadGraphDefinition(graphId).catch(() => null));
    if (!Array.isArray(graph.nodes)) return null;
    return {
      graphId,
      nodes: graph.nodes.filter(isRecord).map(readNode),
      edges: listOf(graph.edges)
        .filter(isRecord)
        .map(({ source, target }) => ({ source: textOf(source), target: textOf(target) })),
    };
  }

  return { loadGraph, findViewGraph, findGraphContainingNode, findMostRecentGraph };
}

export function findNode({ nodes }: FoundGraph, nodeId: string): GraphNode | undefined {
  return nodes.find(({ id }) => id === nodeId);
}

function readNode({ id, type, position, data }: JsonRecord): GraphNode {
  const { x, y } = recordOf(position);
  return {
    id: textOf(id),
    type: textOf(type),
    x: typeof x === 'number' ? x : undefined,
    y: typeof y === 'number' ? y : undefined,
    data: recordOf(data),
  };
}
