/*
 * Turns the text of an imported chat file into a title and a list of messages in one common shape.
 * The JSONL parser decides line by line between a whole exported conversation, recognised by its
 * `mapping`, and a single message; the JSON parser takes one value for the whole file. Both end in
 * `toMessage`, which fills the gaps in a record with defaults. A broken line costs only itself,
 * while a broken JSON file throws.
 */
import { withoutFileMark } from '#base/files/parse-json.js';
import { randomId } from '#shared/values/random-id.js';
import {
  errorMessage,
  isRecord,
  type JsonRecord,
  listOf,
  recordOf,
  textOf,
} from '#shared/values/unknown-values.js';
import { type Message, NODE_ID_LENGTH } from './conversation-graph.js';

export type ConversationFile = { title: string; messages: Message[] };

/** A message or an exported conversation in each line. */
export function parseJSONLFile(text: string, filename: string): ConversationFile {
  // Text of nothing at all is an error, whereas text of mere white space gives a conversation
  // without messages.
  if (!text) throw new Error('File content is empty or null');
  const name = filename.replace(/\.jsonl$/, '');
  if (!text.trim()) return { title: name, messages: [] };
  let title = toTitle(name);
  const messages: Message[] = [];
  for (const [index, line] of text.split('\n').entries()) {
    if (!line.trim()) continue;
    try {
      const record = recordOf(JSON.parse(line));
      // A title counts until the first message has been read, so a heading line ahead of the
      // messages can name the file, and later conversations in the same file cannot rename it.
      if (messages.length === 0) title = textOf(record.title) || title;
      messages.push(...(isRecord(record.mapping) ? readMapping(record.mapping) : readLine(record)));
    } catch (error) {
      console.error(`[CONVERTER] ❌ Failed to parse JSONL line ${index + 1}: ${errorMessage(error)}`);
    }
  }
  return { title, messages };
}

/** A conversation, a list of messages or a single one. */
export function parseJSONFile(text: string, filename: string): ConversationFile {
  const value = parseJson(text);
  const { title, name, messages } = recordOf(value);
  const fallback = toTitle(filename.replace(/\.json$/, ''));
  // Without a `messages` list, an array is itself the list and anything else is one message; the
  // title then comes from the file name.
  if (!Array.isArray(messages)) {
    return { title: fallback, messages: (Array.isArray(value) ? value : [value]).map(readElement) };
  }
  return { title: textOf(title) || textOf(name) || fallback, messages: messages.map(readElement) };
}

function readMapping(mapping: JsonRecord): Message[] {
  // Messages without a time count as 0 and come first. The sort is stable, so an export with no
  // times at all keeps the order of its mapping.
  const sentAt = ({ create_time }: JsonRecord) => (typeof create_time === 'number' ? create_time : 0);
  return Object.values(mapping)
    .map((node) => recordOf(recordOf(node).message))
    .sort((a, b) => sentAt(a) - sentAt(b))
    .flatMap((message) => {
      // Pictures stand among the parts as objects.
      const parts = listOf(recordOf(message.content).parts).filter((part) => typeof part === 'string');
      const content = parts.join(' ').trim();
      return content ? toMessage(message, content) : [];
    });
}

function readLine(record: JsonRecord): Message[] {
  const content = readText(record);
  return content.trim() ? [toMessage(record, content)] : [];
}

/**
 * Unlike `readLine`, keeps messages without text. Where no speaker is named, the position decides:
 * three bare elements become user, assistant, user.
 */
function readElement(element: unknown, index: number): Message {
  const record = recordOf(element);
  const speaker = readSpeaker(record) || (index % 2 === 0 ? 'user' : 'assistant');
  return toMessage({ ...record, speaker }, readText(record));
}

function toMessage(record: JsonRecord, content: string): Message {
  const { id, timestamp, create_time, model, metadata } = record;
  // A numeric id such as 7 becomes "7"; a missing, empty or zero id is replaced by a random one.
  return {
    id: id ? String(id) : randomId(NODE_ID_LENGTH),
    content,
    timestamp: textOf(timestamp) || toTime(create_time),
    speaker: readSpeaker(record) || 'unknown',
    model: textOf(model) || textOf(recordOf(metadata).model_slug) || 'unknown',
  };
}

function readText({ content, message, text }: JsonRecord): string {
  return textOf(content) || textOf(message) || textOf(text);
}

function readSpeaker({ speaker, role, author }: JsonRecord): string {
  return textOf(speaker) || textOf(role) || textOf(recordOf(author).role);
}

/** Takes seconds; now, when the message tells no time. */
function toTime(seconds: unknown): string {
  // An impossible number gives an invalid date, on which `toISOString` would throw, so it is
  // checked first. 1.5 becomes 1970-01-01T00:00:01.500Z.
  const time = new Date(typeof seconds === 'number' ? seconds * 1000 : Number.NaN);
  return (Number.isNaN(time.getTime()) ? new Date() : time).toISOString();
}

function toTitle(name: string): string {
  return name.replace(/[_-]/g, ' ');
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(withoutFileMark(text));
  } catch (error) {
    throw new Error(`Failed to parse JSON file: ${errorMessage(error)}`);
  }
}
