import { isContinuation } from '#shared/chat/continuation.js';
import { actorOf, readAuthor } from '#shared/graph/message-author.js';
import { restoreCode } from '#shared/graph/moved-code.js';
import { CHAT_RESPONSE_TYPES, NODE_TYPE_PROVIDER, QUESTION_TYPES } from '#shared/graph/node-families.js';
import { TURN_TAG } from '#shared/memory/turn-tag.js';
import { isRecord, type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import type { Message } from './transcript-line.js';

/** `nodeId` is the id of the memory that the node was made of, if it was imported. */
export type GraphMessage = Message & { nodeId: string };

/** The messages of a saved canvas from top to bottom, or null for what is no graph. */
export function listGraphMessages(graph: unknown): GraphMessage[] | null {
  if (!isRecord(graph) || !Array.isArray(graph.nodes)) return null;
  const messages = graph.nodes
    .filter(isRecord)
    .sort((a, b) => readHeight(a) - readHeight(b))
    .flatMap((node) =>
      readMessage(node).map((message) => ({ ...message, ...readTime(node), nodeId: textOf(node.id) })),
    );
  // One without a time was said between the others, and not today.
  let timestamp = messages.find((message) => message.timestamp)?.timestamp;
  return messages.map((message) => {
    timestamp = message.timestamp ?? timestamp;
    return { ...message, timestamp };
  });
}

function readTime({ data }: JsonRecord): Pick<Message, 'timestamp'> {
  const time = new Date(isRecord(data) ? textOf(data.timestamp) : '');
  return Number.isNaN(time.getTime()) ? {} : { timestamp: time.toISOString() };
}

function readHeight({ position }: JsonRecord): number {
  return isRecord(position) && typeof position.y === 'number' ? position.y : 0;
}

function readMessage({ id, type, data }: JsonRecord): Message[] {
  if (typeof type !== 'string' || !isRecord(data)) return [];
  const { userMessage, content, interactionState, turnId, turnIds } = data;
  const turn = textOf(turnId) || textOf(listOf(turnIds).at(-1));
  const turnTags = turn ? [TURN_TAG + turn] : [];
  // The canvas tells of it once it is answered.
  if (interactionState === 'processing' || interactionState === 'ready') return [];
  if (
    QUESTION_TYPES.has(type) &&
    typeof userMessage === 'string' &&
    userMessage &&
    !isContinuation(userMessage)
  ) {
    const actor = actorOf(readAuthor({ id: textOf(id), type, data }));
    const extraTags = [...(actor ? [`actor:${actor}`] : []), ...turnTags];
    return [{ speaker: 'user', text: userMessage, extraTags }];
  }
  if (CHAT_RESPONSE_TYPES.has(type) && typeof content === 'string' && content) {
    const text = restoreCode(content, data);
    return [{ speaker: 'assistant', text, model: nameModel(type), extraTags: turnTags }];
  }
  return [];
}

/** A saved answer tells only which provider it came from. */
function nameModel(type: string): string | undefined {
  const provider = NODE_TYPE_PROVIDER[type];
  return provider === 'lumora' ? 'lumora-orchestrator' : provider;
}
