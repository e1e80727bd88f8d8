import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import {
  CHAT_RESPONSE_TYPES,
  CONTEXT_NODE_TYPES,
  QUESTION_TYPES,
  TOOL_NODE_TYPES,
} from '#shared/graph/node-families.js';
import { fitText } from '#shared/texts/cut-text.js';
import { textOf } from '#shared/values/unknown-values.js';
import { nameQuestion } from './name-question.js';

/** One conversation of a graph, as a reader would follow it from its first message on. */
export type ConversationChain = {
  /** The id of the first chat input. */
  id: string;
  rootNodeId: string;
  label: string;
  nodeIds: string[];
  lastTimestamp?: string;
  messageCount: number;
};

const LONGEST_LABEL = 50;

type Neighbours = Map<string, CanvasNode[]>;

/**
 * The conversations of a graph, the latest first. Each node belongs to one of them at most. They begin with a message of the
 * user, unless other types are given.
 */
export function findConversationChains(
  nodes: CanvasNode[],
  edges: CanvasEdge[],
  beginnings: ReadonlySet<string> = QUESTION_TYPES,
): ConversationChain[] {
  const { upstream, downstream } = findNeighbours(nodes, edges);
  const claimed = new Set<CanvasNode>();

  function claimChain(root: CanvasNode): CanvasNode[] {
    const chain: CanvasNode[] = [];
    const waiting = [root];
    for (const node of waiting) {
      if (claimed.has(node)) continue;
      claimed.add(node);
      chain.push(node);
      waiting.push(...(downstream.get(node.id) ?? []));
    }
    for (const node of upstream.get(root.id) ?? []) {
      if (claimed.has(node) || !isOf(CONTEXT_NODE_TYPES, node)) continue;
      claimed.add(node);
      chain.unshift(node);
    }
    return chain;
  }

  /** Where a conversation leads back to its beginning, no message is the first: the user has drawn a circle. */
  function leadsToItself(node: CanvasNode): boolean {
    const later = new Set(downstream.get(node.id));
    for (const other of later) for (const next of downstream.get(other.id) ?? []) later.add(next);
    return later.has(node);
  }

  const mayBegin = nodes.filter((node) => isOf(beginnings, node) && !isEmptyOrchestrator(node));
  const isFirst = (node: CanvasNode) => !(upstream.get(node.id) ?? []).some(isConversation);
  return [
    ...mayBegin
      .filter(isFirst)
      .flatMap((root) => (claimed.has(root) ? [] : [describeChain(root, claimChain(root))])),
    ...mayBegin.flatMap((root) =>
      claimed.has(root) || !leadsToItself(root) ? [] : [describeChain(root, claimChain(root))],
    ),
  ].sort(byLatestFirst);
}

function findNeighbours(nodes: CanvasNode[], edges: CanvasEdge[]) {
  const byId = new Map(nodes.map((node) => [node.id, node]));
  const upstream: Neighbours = new Map();
  const downstream: Neighbours = new Map();
  const add = (neighbours: Neighbours, id: string, node: CanvasNode) => {
    const known = neighbours.get(id);
    if (known) known.push(node);
    else neighbours.set(id, [node]);
  };
  for (const edge of edges) {
    const source = byId.get(edge.source);
    const target = byId.get(edge.target);
    if (!source || !target) continue;
    add(upstream, target.id, source);
    add(downstream, source.id, target);
  }
  return { upstream, downstream };
}

/** Nobody can read a conversation there, or go on with one: its message is written on the canvas alone. */
function isEmptyOrchestrator({ type, data }: CanvasNode): boolean {
  return type === 'orchestratorInput' && !textOf(data.userMessage);
}

function isOf(types: ReadonlySet<string>, { type = '' }: CanvasNode): boolean {
  return types.has(type);
}

/** Whether the node is a part of what was said, rather than something that goes along with it. */
export function isConversation(node: CanvasNode | undefined): boolean {
  if (!node) return false;
  return isOf(QUESTION_TYPES, node) || isOf(CHAT_RESPONSE_TYPES, node) || isOf(TOOL_NODE_TYPES, node);
}

function describeChain({ id, data }: CanvasNode, chain: CanvasNode[]): ConversationChain {
  const questions = chain
    .filter((node) => isOf(QUESTION_TYPES, node))
    .map(({ data }) => nameQuestion(textOf(data.userMessage)))
    .filter(Boolean);
  const answers = chain.filter((node) => isOf(CHAT_RESPONSE_TYPES, node));
  const lastTimestamp = answers.findLast(({ data }) => data.timestamp)?.data.timestamp;
  return {
    id,
    rootNodeId: id,
    label: fitText(textOf(data.chatName) || (questions[0] ?? 'Conversation'), LONGEST_LABEL, '...'),
    nodeIds: chain.map((node) => node.id),
    ...(lastTimestamp && { lastTimestamp }),
    messageCount: questions.length + answers.length,
  };
}

/** Conversations without a time stay in their order, behind the others. */
function byLatestFirst(
  { lastTimestamp: a = '' }: ConversationChain,
  { lastTimestamp: b = '' }: ConversationChain,
): number {
  if (a === b) return 0;
  return a < b ? 1 : -1;
}
