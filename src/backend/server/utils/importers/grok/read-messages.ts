import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { timeOf } from '#store/records/memory-entry.js';
import { findThread } from '../find-thread.js';

export type GrokMessage = {
  role: 'user' | 'assistant';
  text: string;
  timestamp?: string;
  /** Of files that came with it, in archives of X. */
  mediaIds: string[];
  /** Names of files in other places of the export, none of which tells whose it is. */
  attachedFiles: string[];
  drawnPictures: number;
};

/** Numbers below it are seconds since 1970, others milliseconds. */
const FIRST_MILLISECONDS = 1e12;

const USERS = new Set(['user', 'human', 'you']);
const MODELS = new Set(['assistant', 'ai', 'grok', 'bot', 'system']);

/** Puts a source's mark into an answer; nobody reads it. */
const CITATION_CARD = /<grok:render\b(?:(?!<grok:render\b).)*?<\/grok:render>/gs;

/**
 * What was said in a conversation, in whichever of its shapes, the first message first, and the versions of messages that the
 * user has left for others.
 */
export function readMessages(conversation: JsonRecord): { said: GrokMessage[]; left: GrokMessage[] } {
  const { leaf_response_id: endId } = recordOf(conversation.conversation);
  const { thread, left } = findThread(listMessages(conversation), { idOf, parentOf, endId });
  const said = thread.length > 0 ? thread.map(readMessage) : readMapping(conversation);
  return { said, left: left.map(readMessage) };
}

function listMessages({ messages, turns, history, exchanges, responses }: JsonRecord): unknown[] {
  const list = [messages, turns, history, exchanges].find(Array.isArray);
  return (
    list ??
    listOf(responses)
      .map((entry) => recordOf(entry).response || entry)
      .filter(Boolean)
  );
}

function idOf(message: unknown): string | undefined {
  const { _id, response_id } = recordOf(message);
  return textOf(_id) || textOf(response_id) || undefined;
}

function parentOf(message: unknown): unknown {
  return recordOf(message).parent_response_id;
}

function readMapping({ mapping, message_map }: JsonRecord): GrokMessage[] {
  const nodes = Object.values(recordOf(mapping ?? message_map));
  return nodes
    .map((node) => recordOf(node).message || node)
    .filter(isRecord)
    .map(readMessage)
    .sort((a, b) => timeOf(a) - timeOf(b));
}

function readMessage(source: unknown): GrokMessage {
  const message = recordOf(source);
  const role = readRole(message);
  const text = readText(message);
  const { created_at, create_time, timestamp, date, ts } = message;
  return {
    role,
    text: role === 'assistant' ? text.replace(CITATION_CARD, '') : text,
    timestamp: readTime(created_at || create_time || timestamp || date || ts),
    mediaIds: listOf(message.mediaIds).map(textOf),
    attachedFiles: listOf(message.file_attachments).map((file) => textOf(recordOf(file).file_name)),
    drawnPictures: listOf(message.generated_image_urls).length,
  };
}

function readRole({ role, author, speaker, from, sender }: JsonRecord): GrokMessage['role'] {
  const named = role || (isRecord(author) ? author.role || 'unknown' : author) || speaker || from;
  const name = String(named || sender || 'user').toLowerCase();
  if (USERS.has(name)) return 'user';
  // In the oldest chats the sender is the name of the model.
  return MODELS.has(name) || !named ? 'assistant' : 'user';
}

function readText({ content, text, message, body }: JsonRecord): string {
  const plain = [content, text, message, body].map(textOf).find(Boolean);
  if (plain) return plain;
  const { parts, text: inner } = recordOf(content);
  const pieces = listOf(parts ?? content).map((part) => textOf(part) || textOf(recordOf(part).text));
  return pieces.filter(Boolean).join('\n\n') || textOf(inner);
}

function readTime(value: unknown): string | undefined {
  if (isRecord(value)) return readTime(readExtendedDate(value.$date));
  if (typeof value !== 'number' && typeof value !== 'string') return undefined;
  const isSeconds = typeof value === 'number' && value < FIRST_MILLISECONDS;
  const time = new Date(isSeconds ? value * 1000 : value);
  return Number.isNaN(time.getTime()) ? undefined : time.toISOString();
}

/** `{ "$numberLong": "1785578400120" }`, a text or a number. */
function readExtendedDate(date: unknown): unknown {
  return isRecord(date) ? Number(date.$numberLong) : date;
}
