import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { setBypassed } from '../history/memo/memo-turns.js';

type DecoratedNode = CanvasNode & { className?: string; draggable?: boolean };

/** One result for each node object, so that the widget draws only nodes that have changed. */
const awake = new WeakMap<CanvasNode, DecoratedNode>();
const locked = new WeakMap<CanvasNode, DecoratedNode>();
const blocked = new WeakMap<CanvasNode, DecoratedNode>();

/**
 * Adds the looks that follow from the graph: locked nodes stay in place, nodes behind a shut gate fade, and only what no model
 * is told any more looks bypassed. `stillTold` names the others that bear this mark.
 */
export function decorateNodes(
  nodes: CanvasNode[],
  edges: CanvasEdge[],
  stillTold: ReadonlySet<string>,
): DecoratedNode[] {
  const blockedIds = findBlocked(nodes, edges);
  return nodes.map((stored) => {
    const node = stillTold.has(stored.id) ? remember(awake, stored, wake) : stored;
    const shown = node.data.isLocked === true ? remember(locked, node, lock) : node;
    return blockedIds.has(node.id) ? remember(blocked, shown, block) : shown;
  });
}

function wake(node: CanvasNode): DecoratedNode {
  return setBypassed(node, false);
}

function lock(node: CanvasNode): DecoratedNode {
  return { ...node, draggable: false, className: 'node-locked' };
}

function block(node: DecoratedNode): DecoratedNode {
  const className = [node.className, 'node-blocked'].filter(Boolean).join(' ');
  return { ...node, className, data: { ...node.data, isBlocked: true } };
}

function remember(
  known: WeakMap<CanvasNode, DecoratedNode>,
  node: CanvasNode,
  decorate: (node: CanvasNode) => DecoratedNode,
): DecoratedNode {
  const decorated = known.get(node) ?? decorate(node);
  known.set(node, decorated);
  return decorated;
}

/** All nodes that are reached from a gate that is switched off. */
function findBlocked(nodes: CanvasNode[], edges: CanvasEdge[]): ReadonlySet<string> {
  const shutGates = nodes.filter(({ type, data }) => type === 'contextGate' && data.enabled === false);
  const reached = new Set<string>();
  const next = shutGates.map(({ id }) => id);
  for (const id of next) {
    for (const { source, target } of edges) {
      if (source !== id || reached.has(target)) continue;
      reached.add(target);
      next.push(target);
    }
  }
  return reached;
}
