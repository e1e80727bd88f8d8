import { useCallback } from 'react';
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { collectConnectedNodes } from '../../../history/connected-nodes.js';
import {
  type ContextEstimate,
  estimateContextTokens,
  estimateValue,
} from '../../../history/memo/context-estimate.js';
import { useGraphSummary } from './use-graph-summary.js';

/** How much context the next message of an input node will send, while it is being written. */
export function useContextEstimate(nodeId: string, draft: string): ContextEstimate {
  const upstream = useGraphSummary(
    useCallback(
      (nodes: CanvasNode[], edges: CanvasEdge[]) => estimateUpstream(nodeId, nodes, edges),
      [nodeId],
    ),
  );
  const inputTokens = estimateValue(draft);
  return { ...upstream, inputTokens, totalTokens: upstream.upstreamTokens + inputTokens };
}

function estimateUpstream(nodeId: string, nodes: CanvasNode[], edges: CanvasEdge[]): ContextEstimate {
  const connected = collectConnectedNodes({ getNodes: () => nodes, getEdges: () => edges }, nodeId).slice(1);
  return estimateContextTokens(
    connected.map(({ id }) => id),
    connected,
    '',
  );
}
