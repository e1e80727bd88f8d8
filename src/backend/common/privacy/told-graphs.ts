import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import type { GraphStore } from '../graphs/graph-store.js';
import { graphMark, type MarkedRecord } from './marked-record.js';

/** Answers which graphs may be told; undefined while the user asks, from whom nothing is kept. */
type ReadFilter = () => Promise<((record: MarkedRecord) => boolean) | undefined>;

type TellNodes = (graphId: string, nodes: readonly JsonRecord[]) => Promise<JsonRecord[]>;

/** The graphs as whoever asks may see them: the others are not there. */
export function createToldGraphs(graphs: GraphStore, readFilter: ReadFilter, tellNodes: TellNodes) {
  async function pick(graphIds: string[]): Promise<string[]> {
    const isTold = await readFilter();
    return isTold ? graphIds.filter((id) => isTold({ madeFrom: [graphMark(id)] })) : graphIds;
  }

  const isThere = async (graphId: string) => (await pick([graphId])).length > 0;

  async function tellGraph(graphId: string, graph: unknown): Promise<unknown> {
    if (!(await readFilter()) || !isRecord(graph) || !Array.isArray(graph.nodes)) return graph;
    return { ...graph, nodes: await tellNodes(graphId, graph.nodes.filter(isRecord)) };
  }

  return {
    isThere,
    async saveGraphDefinition(graphId, graph, isImported) {
      // It would replace a graph that its sender has never seen.
      if (!(await isThere(graphId))) throw new Error('This graph cannot be saved under that name');
      await graphs.saveGraphDefinition(graphId, graph, isImported);
    },
    loadGraphDefinition: async (graphId) =>
      (await isThere(graphId)) ? tellGraph(graphId, await graphs.loadGraphDefinition(graphId)) : null,
    readGraphSaveTime: async (graphId) =>
      (await isThere(graphId)) ? graphs.readGraphSaveTime(graphId) : null,
    listGraphDefinitions: async () => pick(await graphs.listGraphDefinitions()),
    stageGraphDefinitionDeletion: async (graphId) =>
      (await isThere(graphId)) ? graphs.stageGraphDefinitionDeletion(graphId) : null,
    restoreStagedGraphDefinition: graphs.restoreStagedGraphDefinition,
    listRescuedGraphs: graphs.listRescuedGraphs,
    eraseRescuedGraphs: graphs.eraseRescuedGraphs,
    wasGraphDeleted: graphs.wasGraphDeleted,
    async deleteGraphDefinition(graphId) {
      if (await isThere(graphId)) await graphs.deleteGraphDefinition(graphId);
    },
  } satisfies GraphStore & { isThere(graphId: string): Promise<boolean> };
}
