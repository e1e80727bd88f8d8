import { isContinuation, readableMessage } from '#shared/chat/continuation.js';
import { noteMissingEnd } from '#shared/chat/half-answer.js';
import type { CanvasEdge, CanvasNode, NodeData, StreamStatus } from '#shared/graph/graph-records.js';
import { nameAuthor, readAuthor } from '#shared/graph/message-author.js';
import { restoreCode } from '#shared/graph/moved-code.js';
import {
  CHAT_RESPONSE_TYPES,
  type ChatProvider,
  CONTEXT_NODE_TYPES,
  IMAGE_NODE_TYPES,
  NODE_TYPE_PROVIDER,
  QUESTION_TYPES,
} from '#shared/graph/node-families.js';
import { findNodeKind } from '#shared/graph/node-kinds.js';
import { type JsonRecord, listOf, ownValue, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { ChatSegment } from '../nodes/kit/node-data.js';
import { orderChain } from './order-chain.js';

/** One entry of a conversation that is read from top to bottom. */
export type LinearMessage = { id: string; nodeType: string; content: string } & (
  | QuestionMessage
  | AnswerMessage
  | { role: 'tool'; toolCalls: LinearToolCall[] }
  | { role: 'image'; imageData: LinearImage }
  | { role: 'context' }
);

export type QuestionMessage = {
  role: 'user';
  /** Who wrote it, if not the user. */
  author?: string;
  provider?: ChatProvider;
  timestamp?: string;
  /** The user has pressed a button that goes on with the conversation, and said nothing. */
  isPressed: boolean;
};

export type AnswerMessage = {
  role: 'assistant';
  provider?: ChatProvider;
  timestamp?: string;
  segments: ChatSegment[];
  streamStatus?: StreamStatus;
  /** Says of half an answer that it is one. */
  missingEnd?: string;
  /** What each model said, when the answer is that of a roundtable. */
  roundtableResults?: RoundtableAnswer[];
};

type RoundtableAnswer = { model?: string; provider?: string; text?: string; response?: string };
export type LinearToolCall = { name: string; args: unknown; result: unknown; status: string };
type LinearImage = { filePath: string; fileName: string; projectId?: string; dimensions?: unknown };

/** Nodes are replaced when they change, so that the message of one that has not is still the same object. */
const knownMessages = new WeakMap<CanvasNode, LinearMessage | null>();

/** Turns the nodes of one conversation into messages; nodes without anything to read are left out. */
export function chainToMessages(
  nodes: CanvasNode[],
  edges: CanvasEdge[],
  nodeIds: string[],
): LinearMessage[] {
  const byId = new Map(nodes.map((node) => [node.id, node]));
  return orderChain(nodes, edges, nodeIds).flatMap((id) => {
    const node = byId.get(id);
    return (node && messageOf(node)) ?? [];
  });
}

function messageOf(node: CanvasNode): LinearMessage | null {
  const known = knownMessages.get(node);
  if (known !== undefined) return known;
  const { id, type = '' } = node;
  const content = readMessage(node);
  const message = content && { id, nodeType: type, ...content };
  knownMessages.set(node, message);
  return message;
}

type MessageContent = DistributiveOmit<LinearMessage, 'id' | 'nodeType'>;
type DistributiveOmit<T, Keys extends PropertyKey> = T extends unknown ? Omit<T, Keys> : never;

function readMessage(node: CanvasNode): MessageContent | null {
  const { type = '', data } = node;
  const { timestamp } = data;
  const provider = ownValue(NODE_TYPE_PROVIDER, type);
  if (QUESTION_TYPES.has(type)) {
    const message = textOf(data.userMessage);
    if (!message) return null;
    const isPressed = isContinuation(message);
    const author = nameAuthor(readAuthor(node));
    return {
      ...{ role: 'user', content: readableMessage(message), provider, timestamp, isPressed },
      ...(author && { author }),
    };
  }
  if (CHAT_RESPONSE_TYPES.has(type)) {
    const content = restoreCode(textOf(data.content), data);
    // Whoever writes segments writes them in this form.
    const segments = (listOf(data.segments) as ChatSegment[]).map((segment) => ({
      ...segment,
      content: restoreCode(textOf(segment.content), data),
    }));
    const results = type === 'enhancedLumoraResponse' ? listOf(data.roundtableResults) : [];
    if (!content && segments.length === 0) return null;
    const missingEnd = noteMissingEnd(data).trim();
    return {
      role: 'assistant',
      content,
      provider,
      timestamp,
      segments,
      streamStatus: data.streamStatus,
      ...(missingEnd && { missingEnd }),
      ...(results.length > 0 && { roundtableResults: results as RoundtableAnswer[] }),
    };
  }
  if (type === 'toolCall') {
    // The label here is the title of the node, which the user may have changed.
    const call = readToolCall({ ...data, label: '' });
    return { role: 'tool', content: textOf(data.toolName) || 'Tool call', toolCalls: [call] };
  }
  if (type === 'toolCallGroup') {
    const toolCalls = listOf(data.toolCalls).map((call) => readToolCall(recordOf(call)));
    const count = `${toolCalls.length} tool ${toolCalls.length === 1 ? 'call' : 'calls'}`;
    return toolCalls.length > 0 ? { role: 'tool', content: textOf(data.summary) || count, toolCalls } : null;
  }
  if (IMAGE_NODE_TYPES.has(type)) return readImage(data);
  if (CONTEXT_NODE_TYPES.has(type)) return { role: 'context', content: nameContext(type, data) };
  return null;
}

function readToolCall({ toolName, label, toolArgs, toolResult, status }: JsonRecord): LinearToolCall {
  return {
    name: textOf(toolName) || textOf(label) || 'unknown',
    args: toolArgs ?? {},
    result: toolResult ?? '',
    status: textOf(status) || 'success',
  };
}

function readImage({ label, projectId, dimensions, ...data }: NodeData): MessageContent | null {
  const filePath = textOf(data.filePath);
  const name = textOf(data.fileName) || textOf(label);
  if (!filePath) return null;
  return {
    role: 'image',
    content: name || 'Image',
    imageData: { filePath, fileName: name || 'image', projectId, dimensions },
  };
}

/** A few words that tell the reader what the models were given. */
function nameContext(type: string, data: NodeData): string {
  const { fields, name } = findNodeKind(type)?.listedAs ?? { fields: ['label'], name: type };
  return fields.map((field) => textOf(data[field])).find(Boolean) ?? name;
}
