import type { CanvasNode, NodeData, SavedGraph } from '#shared/graph/graph-records.js';
import { omitToolResults } from './omitted-results.js';

export type LightExportOptions = { includeToolResults: boolean; includeUserContextPayloads: boolean };

/** The graph as it may leave this computer: without memories and files, unless the user wants them included. */
export function buildLightweightExport(
  { nodes, edges }: SavedGraph,
  { includeToolResults, includeUserContextPayloads }: LightExportOptions,
): SavedGraph {
  const lighten = (node: CanvasNode): NodeData => {
    if (!includeUserContextPayloads) {
      if (node.type === 'userContext') return omitWorkingMemory(node.data);
      if (node.type === 'contextProfile') return omitMemories(node.data);
    }
    return includeToolResults ? node.data : omitToolResults(node);
  };
  return { nodes: nodes.map((node) => ({ ...node, data: lighten(node) })), edges };
}

function omitWorkingMemory({ workingMemory, ...data }: NodeData): NodeData {
  return {
    ...data,
    workingMemoryCount: Array.isArray(workingMemory) ? workingMemory.length : (data.workingMemoryCount ?? 0),
    exportNote: '[export] working memory payload omitted',
  };
}

/** Keystones, and what other conversations were about. The node reads them again when the user refreshes it. */
function omitMemories({ surface, ...data }: NodeData): NodeData {
  return data;
}

/** Whether an exported node came without the working memory that it had. */
export function lacksWorkingMemory({ type, data }: CanvasNode): boolean {
  return type === 'userContext' && !data.workingMemory && Number(data.workingMemoryCount) > 0;
}
