import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { listNodeTypes } from '#shared/graph/node-kinds.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { findNeighbours, type Neighbours } from '../graph/neighbours.js';
import { addChosenAnswers } from './chosen-answers.js';
import { wakeTurns } from './memo/memo-turns.js';

export const ATTACHMENT_TYPES: ReadonlySet<string> = new Set(
  listNodeTypes(({ isAttachment = false }) => isAttachment),
);

/** Nothing reaches a model along a branch that the user has switched off. */
export function isOpen({ branchConfig }: CanvasEdge): boolean {
  return branchConfig?.enabled !== false;
}

/** The nodes that lead straight to a node, by its id. */
export function findSources(edges: CanvasEdge[]): Neighbours {
  return findNeighbours(edges.filter(isOpen)).previous;
}

/** A node and everything that leads to it, nearest first. */
function collectUpstreamIds(sources: Neighbours, nodeId: string): Set<string> {
  const found = new Set<string>();
  const waiting = [nodeId];
  while (waiting.length > 0) {
    const id = waiting.pop()!;
    if (found.has(id)) continue;
    found.add(id);
    waiting.push(...(sources.get(id) ?? []).toReversed());
  }
  return found;
}

/** What a node knows of: all that leads to it, then the files and pictures that hang on any of this, in either direction. */
export function collectConnectedNodeIds(
  canvas: Pick<CanvasOps, 'getNodes' | 'getEdges'>,
  nodeId: string,
): string[] {
  return createConnectionFinder(canvas)(nodeId);
}

/** The same for many nodes of one graph, which is looked through only once. */
export function createConnectionFinder(canvas: Pick<CanvasOps, 'getNodes' | 'getEdges'>) {
  const edges = canvas.getEdges();
  const sources = findSources(edges);
  const attachments = new Map<string, string[]>();
  for (const { id, type = '' } of canvas.getNodes()) if (ATTACHMENT_TYPES.has(type)) attachments.set(id, []);
  for (const { source, target } of edges.filter(isOpen)) {
    attachments.get(source)?.push(target);
    attachments.get(target)?.push(source);
  }
  return (nodeId: string): string[] => {
    const upstream = collectUpstreamIds(sources, nodeId);
    const attached = [...attachments]
      .filter(([id, neighbours]) => !upstream.has(id) && neighbours.some((other) => upstream.has(other)))
      .map(([id]) => id);
    return [...upstream, ...attached];
  };
}

/** The same as nodes, each as a model is told it there: what is bypassed in one branch need not be so in another. */
export function collectConnectedNodes(
  canvas: Pick<CanvasOps, 'getNodes' | 'getEdges'>,
  nodeId: string,
): CanvasNode[] {
  const nodes = canvas.getNodes();
  const byId = new Map(nodes.map((node) => [node.id, node]));
  const connected = collectConnectedNodeIds(canvas, nodeId).flatMap((id) => byId.get(id) ?? []);
  return addChosenAnswers(wakeTurns(connected, nodes), canvas.getEdges().filter(isOpen));
}
