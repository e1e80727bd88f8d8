import { isRecord, type JsonRecord, listOf, recordOf } from '#shared/values/unknown-values.js';
import { type ChatGptMessage, readMessage } from './read-message.js';
import { createSideWindow } from './side-window.js';
import { listThreadEnds, walkMappingTree } from './walk-mapping-tree.js';

export type TimedMessage = ChatGptMessage & { timestamp?: string };

/** What was said in a conversation, in order. Throws at a time that is none. */
export function* readMessages(conversation: JsonRecord): Generator<TimedMessage> {
  const readSideWindow = createSideWindow();
  let time: unknown = conversation.create_time;
  for (const source of listMessages(conversation)) {
    const message = readMessage(source, conversation, readSideWindow);
    if (!message) continue;
    // Some questions have no time; they came after what stands before them.
    time = source.create_time ?? time;
    yield { ...message, timestamp: toTimestamp(time) };
  }
}

/** The versions of questions and answers that the user has left for others, with the times that they had in their threads. */
export function* readLeftMessages(conversation: JsonRecord): Generator<TimedMessage> {
  if (Array.isArray(conversation.messages)) return;
  const known = new Set(listMessages(conversation));
  for (const current_node of listThreadEnds(recordOf(conversation.mapping))) {
    for (const message of readMessages({ ...conversation, current_node })) {
      if (!known.has(message.source)) yield message;
      known.add(message.source);
    }
  }
}

function listMessages({ messages, mapping, current_node }: JsonRecord): JsonRecord[] {
  if (!Array.isArray(messages)) return isRecord(mapping) ? walkMappingTree(mapping, current_node) : [];
  return listOf(messages)
    .map(recordOf)
    .map((entry) => (isRecord(entry.message) ? entry.message : entry));
}

function toTimestamp(seconds: unknown): string | undefined {
  return seconds === null || seconds === undefined
    ? undefined
    : new Date(Number(seconds) * 1000).toISOString();
}
