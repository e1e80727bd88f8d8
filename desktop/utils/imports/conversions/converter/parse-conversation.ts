import type { DebugLog } from '#base/debug-log.js';
import { withoutFileMark } from '#base/files/parse-json.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import { isProjectDocument } from '#shared/imports/project-document.js';
import { arrangeSessions } from '#shared/imports/session-records.js';
import { readConversationTitle } from '#shared/memory/conversation-title.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { cutText } from '#shared/texts/cut-text.js';
import { randomId } from '#shared/values/random-id.js';
import {
  errorMessage,
  isRecord,
  type JsonRecord,
  listOf,
  recordOf,
  textOf,
} from '#shared/values/unknown-values.js';
import { conversationOf } from '#store/records/search-indexes.js';
import { walkMappingTree } from '../../../../../src/backend/server/utils/importers/chatgpt/walk-mapping-tree.js';

export type ParsedConversation = { title: string; messages: ParsedMessage[] };

export type ParsedMessage = {
  id: string;
  content: string;
  /** ISO 8601 wherever the file tells a time that can be read. */
  timestamp: string;
  /** "user"; all others have answered. */
  speaker: string;
  model: string;
  imageRefs?: ImageRef[];
  /** Tells the chats apart where several share a file. */
  chatId?: string;
};

/** A picture that an import has put aside for the canvas, by the name of its file or the beginning of it. */
export type ImageRef = { name: string; width?: number; height?: number; sizeBytes?: number };

const NODE_ID_LENGTH = 21;
/** Names the file of a chat without a title, and would tell nobody what that is about. */
const CHAT_ID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/;
const MAX_FIRST_WORDS = 60;

/** Reads a file of the memory store, or one of exported conversations, with a JSON object in each line. */
export async function parseJSONLFileEmbedded(
  text: string,
  filename: string,
  debugLog: DebugLog,
): Promise<ParsedConversation> {
  if (!text) throw new Error('File content is empty or null');
  const name = filename.replace(/\.jsonl$/, '');
  const lines = text.split('\n').filter((line) => line.trim());
  if (lines.length === 0) return { title: name, messages: [] };

  let title = toTitle(name);
  const messages: ParsedMessage[] = [];
  const slices = createWorkSlices();
  const records: JsonRecord[] = [];
  for (const line of lines) {
    if (slices.isOver()) await slices.next();
    try {
      records.push(recordOf(JSON.parse(line.trim())));
    } catch {
      passOver();
    }
  }
  for (const record of arrangeSessions(records)) {
    if (slices.isOver()) await slices.next();
    try {
      if (messages.length === 0) title = findTitle(record, name) || title;
      messages.push(...(isRecord(record.mapping) ? readExportedConversation(record) : readLine(record)));
    } catch {
      passOver();
    }
  }
  return { title, messages };

  function passOver(): void {
    debugLog('[converter] passed over a line that cannot be read');
  }
}

/** Reads a JSON file that holds a conversation, a list of messages or a single one. */
export function parseJSONFileEmbedded(text: string, filename: string): ParsedConversation {
  const value = parseJson(text);
  const { title, name, messages } = recordOf(value);
  const fallback = toTitle(filename.replace(/\.json$/, ''));
  if (Array.isArray(messages)) {
    return { title: textOf(title) || textOf(name) || fallback, messages: messages.map(readElement) };
  }
  return { title: fallback, messages: (Array.isArray(value) ? value : [value]).map(readElement) };
}

/** "boat_knot" → "boat knot" */
export function toTitle(name: string): string {
  return name.replace(/[_-]/g, ' ');
}

/** What a record tells of the title of its conversation, whose file has this name; empty when that is nothing. */
export function findTitle(record: JsonRecord, name: string): string {
  const { title, content } = record;
  // The importers have noted it with every message.
  const noted = readConversationTitle(record);
  return (
    textOf(title) || noted.replaceAll('_', ' ') || (CHAT_ID.test(name) ? firstWords(textOf(content)) : '')
  );
}

function firstWords(text: string): string {
  return cutText(text.trim().split('\n')[0]!, MAX_FIRST_WORDS).trim();
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(withoutFileMark(text));
  } catch (error) {
    throw new Error(`Failed to parse JSON file: ${errorMessage(error)}`);
  }
}

function readLine(record: JsonRecord): ParsedMessage[] {
  const { id, timestamp, create_time, model, metadata } = record;
  const content = record.content || record.message || record.text || '';
  if (typeof content !== 'string') throw new TypeError('The text of a message must be text');
  if (!content.trim()) return [];
  const tags = listOf(record.tags).map(String);
  const isFromUser = tags.includes('speaker:user') || isProjectDocument(record);
  const message = {
    id: toId(id),
    content,
    timestamp: textOf(timestamp) || toTime(create_time),
    speaker: readSpeaker(record) || (isFromUser ? 'user' : 'assistant'),
    model: textOf(model) || textOf(recordOf(metadata).model_slug) || tagValue(tags, 'model:') || 'unknown',
    chatId: conversationOf({ tags }),
  };
  const imageRefs = [recordOf(record.data).imageRefs, record.imageRefs].map(readImageRefs);
  const found = imageRefs.find((refs) => refs.length > 0);
  return [found ? { ...message, imageRefs: found } : message];
}

function readElement(element: unknown, index: number): ParsedMessage {
  const record = recordOf(element);
  return {
    id: toId(record.id),
    content: textOf(record.content) || textOf(record.message) || textOf(record.text),
    timestamp: textOf(record.timestamp) || toTime(undefined),
    speaker: readSpeaker(record) || (index % 2 === 0 ? 'user' : 'assistant'),
    model: textOf(record.model) || 'unknown',
  };
}

function readSpeaker({ speaker, role, author }: JsonRecord): string {
  return textOf(speaker) || textOf(role) || textOf(recordOf(author).role);
}

/** One of ChatGPT's conversations as it exports them. */
function readExportedConversation({ mapping, current_node, id }: JsonRecord): ParsedMessage[] {
  return listThread(recordOf(mapping), current_node).flatMap((message) => {
    const { content, author, create_time, metadata } = message;
    const parts = listOf(recordOf(content).parts).filter((part) => typeof part === 'string');
    const text = parts.join(' ').trim();
    if (!text) return [];
    return {
      id: toId(message.id),
      content: text,
      timestamp: toTime(create_time),
      speaker: textOf(recordOf(author).role) || 'unknown',
      model: textOf(recordOf(metadata).model_slug) || 'unknown',
      chatId: textOf(id),
    };
  });
}

/** What the user saw last; the times alone would mix in the versions that were left for others. */
function listThread(mapping: JsonRecord, currentNode: unknown): JsonRecord[] {
  const nodes = Object.values(mapping).map(recordOf);
  if (nodes.some(({ parent, children }) => parent || listOf(children).length > 0)) {
    return walkMappingTree(mapping, currentNode);
  }
  const timeOf = ({ create_time }: JsonRecord) => (typeof create_time === 'number' ? create_time : 0);
  const messages = nodes.map(({ message }) => message).filter(isRecord);
  return messages.sort((a, b) => timeOf(a) - timeOf(b));
}

function readImageRefs(refs: unknown): ImageRef[] {
  return listOf(refs)
    .map(recordOf)
    .map(({ id, filename, width, height, sizeBytes }) => ({
      // Older imports have kept the address of the picture: "sediment://file_0a1b".
      name: (textOf(id) || textOf(filename)).replace(/^[a-z][a-z0-9+.-]*:\/\//i, ''),
      width: toSize(width),
      height: toSize(height),
      sizeBytes: toSize(sizeBytes),
    }))
    .filter(({ name }) => name !== '');
}

/** Exports that do not tell a size say 0. */
function toSize(value: unknown): number | undefined {
  return typeof value === 'number' && value > 0 ? value : undefined;
}

function toId(id: unknown): string {
  return id ? String(id) : randomId(NODE_ID_LENGTH);
}

/** The time that a message tells in seconds since 1970; now, when it tells none. */
function toTime(seconds: unknown): string {
  const time = new Date(typeof seconds === 'number' ? seconds * 1000 : Number.NaN);
  return (Number.isNaN(time.getTime()) ? new Date() : time).toISOString();
}
