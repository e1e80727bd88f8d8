import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { createTalkColumn, UNDRAWN_HEIGHT } from '#shared/graph/talk-column.js';
import { randomId } from '#shared/values/random-id.js';

export type Message = {
  id: string;
  content: string;
  timestamp: string;
  /** "user"; all others have answered. */
  speaker: string;
  model: string;
  conversationId?: string;
};

export const NODE_ID_LENGTH = 21;

/** A conversation as a chain from top to bottom. */
export function createGraph(
  id: string,
  { name, description, createdAt }: { name: string; description: string; createdAt: string },
  messages: readonly Message[],
) {
  const nodes = createNodesFromMessages(messages);
  return { id, name, description, createdAt, nodes, edges: createEdgesFromNodes(nodes) };
}

function createNodesFromMessages(messages: readonly Message[]): CanvasNode[] {
  const ids = new Set<string>();
  const takePlace = createTalkColumn(100);
  return messages.map(({ id, content, timestamp, speaker, conversationId, model }) => {
    const isUser = speaker === 'user';
    // The canvas would take two nodes of one id for the same.
    const nodeId = ids.has(id) ? randomId(NODE_ID_LENGTH) : id;
    ids.add(nodeId);
    return {
      id: nodeId,
      type: isUser ? 'lumoraInput' : 'lumoraResponse',
      position: takePlace(isUser ? UNDRAWN_HEIGHT.question : UNDRAWN_HEIGHT.answer),
      data: {
        label: isUser ? 'User Message' : 'Assistant Response',
        content,
        timestamp: toLocalTime(timestamp),
        speaker,
        ...(conversationId !== undefined && { conversationId }),
        model,
      },
    };
  });
}

function createEdgesFromNodes(nodes: readonly CanvasNode[]): CanvasEdge[] {
  return nodes.slice(1).map(({ id: target }, index) => ({
    id: `edge-${index}`,
    source: nodes[index]!.id,
    target,
    type: 'smoothstep',
    // Moving dashes would keep the processor busy for as long as the graph is open.
    animated: false,
    style: { stroke: '#4A90E2' },
  }));
}

function toLocalTime(timestamp: string): string {
  const time = new Date(timestamp);
  return Number.isNaN(time.getTime()) ? '' : time.toLocaleString();
}
