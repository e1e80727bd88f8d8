import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';

type Options = {
  /** Nodes that may join others into one chain, though they are not in the list themselves. */
  allIds?: string[];
  /** Where the chains meet, which makes them no single chain. */
  targetNodeId?: string;
};

/** Weaves separate chains into one conversation by time. The order within a chain never changes. */
export function interleaveConnectedChains(
  nodes: CanvasNode[],
  edges: CanvasEdge[],
  { allIds = [], targetNodeId = '' }: Options = {},
): CanvasNode[] {
  const joinable = new Set(allIds.length > 0 ? allIds : nodes.map(({ id }) => id));
  joinable.delete(targetNodeId);
  const findRoot = joinByEdges(joinable, edges);
  const chains = new Map<string, CanvasNode[]>();
  for (const node of nodes) {
    const root = findRoot(node.id);
    chains.set(root, [...(chains.get(root) ?? []), node]);
  }
  if (chains.size < 2) return nodes;

  const waiting = [...chains.values()].map(addTimes);
  return nodes.map(() => {
    const next = waiting.reduce((first, chain) => (headTime(chain) < headTime(first) ? chain : first));
    return next.shift()!.node;
  });
}

type TimedNode = { node: CanvasNode; time: number };

/** The end of a chain is later than everything, and later still than a chain without any time. */
function headTime(chain: TimedNode[]): number {
  return chain[0]?.time ?? Number.POSITIVE_INFINITY;
}

/** A node without a time was written with the one before it. */
function addTimes(chain: CanvasNode[]): TimedNode[] {
  const times = chain.map(({ data }) => Date.parse(data.timestamp ?? data.createdAt ?? ''));
  let last = times.find((time) => !Number.isNaN(time)) ?? Number.MAX_VALUE;
  return chain.map((node, index) => {
    const time = times[index]!;
    if (!Number.isNaN(time)) last = time;
    return { node, time: last };
  });
}

/** Finds the node that stands for all that a node is joined with. */
function joinByEdges(ids: ReadonlySet<string>, edges: CanvasEdge[]): (id: string) => string {
  const parents = new Map<string, string>();
  function findRoot(id: string): string {
    let root = id;
    while (parents.has(root)) root = parents.get(root)!;
    if (root !== id) parents.set(id, root);
    return root;
  }
  for (const { source, target } of edges) {
    if (!ids.has(source) || !ids.has(target)) continue;
    const [from, to] = [findRoot(source), findRoot(target)];
    if (from !== to) parents.set(from, to);
  }
  return findRoot;
}
