import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';

/** Every node after those that lead to it; in list order when the graph has a circle or a loose edge. */
export function flowExecutionOrder(nodes: CanvasNode[], edges: CanvasEdge[]): CanvasNode[] {
  const waitingFor = new Map(nodes.map(({ id }) => [id, 0]));
  for (const { target } of edges) waitingFor.set(target, (waitingFor.get(target) ?? 0) + 1);

  const order = nodes.filter(({ id }) => waitingFor.get(id) === 0);
  for (const { id } of order) {
    for (const { source, target } of edges) {
      if (source !== id) continue;
      const left = waitingFor.get(target)! - 1;
      waitingFor.set(target, left);
      const node = left === 0 && nodes.find((other) => other.id === target);
      if (node) order.push(node);
    }
  }
  if (order.length === nodes.length) return order;
  console.error('Cycle detected in graph or orphan nodes, flow might not run correctly.');
  return nodes;
}
