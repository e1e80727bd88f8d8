import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { CHAT_RESPONSE_TYPES } from '#shared/graph/node-families.js';
import { SUBMITTERS_BY_NODE_TYPE } from '../actions/submitters.js';

/** The input nodes from which and to which answers travel. Roundtables need a configuration with their message. */
const AUTO_FORWARD_INPUT_TYPES: ReadonlySet<string> = new Set(Object.keys(SUBMITTERS_BY_NODE_TYPE));

export type ForwardableAnswer = {
  answer: CanvasNode;
  /** From the answer up to its input node, which is the last. */
  upstream: CanvasNode[];
  inputId: string;
  targetIds: string[];
};

/** The finished answers that a forward edge leads on from, in the order of the graph. */
export function findForwardableAnswers(
  nodes: CanvasNode[],
  edges: CanvasEdge[],
  isHandled: (answerId: string) => boolean,
): ForwardableAnswer[] {
  const forwardEdges = edges.filter(({ data }) => data?.autoForward === true);
  if (forwardEdges.length === 0) return [];
  const finished = nodes.filter(
    ({ id, type, data }) =>
      CHAT_RESPONSE_TYPES.has(type ?? '') && data.streamStatus === 'complete' && !isHandled(id),
  );
  if (finished.length === 0) return [];

  const walkUp = createUpstreamWalk(nodes, edges);
  return finished.flatMap((answer) => {
    const upstream = walkUp(answer.id);
    const input = upstream.at(-1);
    if (!input || !isInput(input)) return [];
    const targetIds = forwardEdges.filter(({ source }) => source === input.id).map(({ target }) => target);
    return targetIds.length > 0 ? [{ answer, upstream, inputId: input.id, targetIds }] : [];
  });
}

/** Follows the first edge into each node, up to the input node that began the turn. */
export function createUpstreamWalk(nodes: CanvasNode[], edges: CanvasEdge[]) {
  const byId = new Map(nodes.map((node) => [node.id, node]));
  const sources = new Map<string, string>();
  for (const { source, target } of edges) if (!sources.has(target)) sources.set(target, source);

  return (answerId: string): CanvasNode[] => {
    const met = new Set([answerId]);
    const upstream: CanvasNode[] = [];
    let node = byId.get(sources.get(answerId) ?? '');
    while (node && !met.has(node.id)) {
      met.add(node.id);
      upstream.push(node);
      if (isInput(node)) break;
      node = byId.get(sources.get(node.id) ?? '');
    }
    return upstream;
  };
}

function isInput({ type }: CanvasNode): boolean {
  return AUTO_FORWARD_INPUT_TYPES.has(type ?? '');
}
