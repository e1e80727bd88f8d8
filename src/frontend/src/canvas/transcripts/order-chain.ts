import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';

/**
 * The nodes of one conversation in reading order: nobody before those that lead to them and, where that leaves a choice,
 * from top to bottom. Nodes that lead to each other in a circle come last.
 */
export function orderChain(nodes: CanvasNode[], edges: CanvasEdge[], nodeIds: string[]): string[] {
  const members = new Set(nodeIds);
  const height = new Map(
    nodes.filter(({ id }) => members.has(id)).map(({ id, position }) => [id, position.y]),
  );
  const byHeight = (a: string, b: string) => (height.get(a) ?? 0) - (height.get(b) ?? 0);

  const waitingFor = new Map([...members].map((id) => [id, 0]));
  const successors = new Map<string, string[]>();
  for (const { source, target } of edges) {
    if (!members.has(source) || !members.has(target)) continue;
    waitingFor.set(target, waitingFor.get(target)! + 1);
    successors.set(source, [...(successors.get(source) ?? []), target]);
  }

  const ordered = new Set<string>();
  const ready = [...members].filter((id) => waitingFor.get(id) === 0);
  while (ready.length > 0) {
    const id = ready.sort(byHeight).shift()!;
    ordered.add(id);
    for (const successor of successors.get(id) ?? []) {
      const left = waitingFor.get(successor)! - 1;
      waitingFor.set(successor, left);
      if (left === 0) ready.push(successor);
    }
  }
  return [...ordered, ...[...members].filter((id) => !ordered.has(id)).sort(byHeight)];
}
