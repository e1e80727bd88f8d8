import { restoreCode } from '#shared/graph/moved-code.js';
import { CHAT_RESPONSE_TYPES, NODE_TYPE_PROVIDER } from '#shared/graph/node-families.js';
import { ownValue, textOf } from '#shared/values/unknown-values.js';
import type { FoundGraph, GraphNode } from './find-graph.js';

/** What one provider has answered. Tool calls may have cut it into several nodes. */
export type ProviderAnswer = {
  provider: string;
  parts: GraphNode[];
  content: string;
  streamStatus: 'streaming' | 'error' | 'complete';
};

const MAX_WALK_DEPTH = 16;

/** Finds all nodes that a node leads to, each once and the nearest first, also beyond the messages that follow. */
export function createDownstreamWalk({ nodes, edges }: FoundGraph): (startId: string) => GraphNode[] {
  const nodesById = new Map(nodes.toReversed().map((node) => [node.id, node]));
  const targets = new Map<string, string[]>();
  for (const { source, target } of edges) {
    const known = targets.get(source);
    if (known) known.push(target);
    else targets.set(source, [target]);
  }

  return function walkDownstream(startId) {
    const visited = new Set([startId]);
    const reached: GraphNode[] = [];
    let level = [startId];
    for (let depth = 0; depth < MAX_WALK_DEPTH && level.length > 0; depth += 1) {
      const next: string[] = [];
      for (const target of level.flatMap((id) => targets.get(id) ?? [])) {
        const node = nodesById.get(target);
        if (visited.has(target) || !node) continue;
        visited.add(target);
        reached.push(node);
        next.push(target);
      }
      level = next;
    }
    return reached;
  };
}

/** The answers among these nodes, in the order in which their providers come first. */
export function groupAnswers(nodes: GraphNode[]): ProviderAnswer[] {
  const groups = new Map<string, GraphNode[]>();
  for (const node of nodes) {
    const provider = CHAT_RESPONSE_TYPES.has(node.type) && ownValue(NODE_TYPE_PROVIDER, node.type);
    if (provider) groups.set(provider, [...(groups.get(provider) ?? []), node]);
  }
  return Array.from(groups, ([provider, nodes]) => {
    const parts = nodes.toSorted((a, b) => (a.x ?? 0) - (b.x ?? 0));
    const statuses = parts.map(({ data }) => data.streamStatus);
    return {
      provider,
      parts,
      content: parts
        .map(({ data }) => restoreCode(textOf(data.content), data))
        .filter((text) => text.trim())
        .join('\n\n'),
      // A stopped answer is as complete as it will ever be.
      streamStatus:
        (['streaming', 'error'] as const).find((status) => statuses.includes(status)) ?? 'complete',
    };
  });
}

export function describeAnswer({ provider, parts, content, streamStatus }: ProviderAnswer) {
  return { provider, content, streamStatus, contentLength: content.length, partCount: parts.length };
}
