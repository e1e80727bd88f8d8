/*
 * Finds the conversations in files of several JSON shapes and hands them out one by one. Each file
 * is first read through to learn its shape, first item and count; read() then goes over the lists
 * in the order of the files. The first list that is not empty decides how all are treated: single
 * messages of an X archive are grouped into chats, anything else is passed on as it came.
 */
import type { SourceFile } from '#base/archives/file-source.js';
import { type JsonItem, readJsonItems } from '#base/files/read-json-items.js';
import { errorMessage, isRecord, type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import { readStart } from '../export-files.js';
import { groupChatItems, isChatItem } from './group-chat-items.js';

type GrokConversations = {
  /** Tells in which shape they came. */
  detectedFormat: string;
  total: number;
  read(): AsyncIterable<unknown> | Iterable<unknown>;
};

type ConversationList = GrokConversations & { first: unknown };

/** X archives hold scripts: `window.YTD.grok_chat_item.part0 = […]`. */
const SCRIPT_START = /^window\.[\w.]*\s*=\s*/;

/** The conversations of one or more files. */
export async function findConversations(files: readonly SourceFile[]): Promise<GrokConversations> {
  const lists: ConversationList[] = [];
  for (const file of files) lists.push(await openList(file));
  // Empty lists cannot tell the shape: with totals of 0 and 5, the second file decides. When all
  // are empty the first stands in, which needs at least one file.
  const { first, detectedFormat } = lists.find((list) => list.total > 0) ?? lists[0]!;

  async function* read() {
    for (const list of lists) yield* list.read();
  }

  if (isChatItem(first)) {
    // The total changes from messages to chats here. All of them are held in memory, because the
    // messages of one chat may lie anywhere in the files.
    const chats = await groupChatItems(read());
    return { detectedFormat, total: chats.length, read: () => chats };
  }
  const { conversation, responses } = recordOf(first);
  const isAccountExport = isRecord(conversation) && Array.isArray(responses);
  return {
    detectedFormat: isAccountExport ? 'xai-account-export' : detectedFormat,
    total: lists.reduce((sum, { total }) => sum + total, 0),
    read,
  };
}

async function openList(file: SourceFile): Promise<ConversationList> {
  const start = await readStart(file);
  const isScript = SCRIPT_START.test(start);
  // The first character after the assignment: "window.a = [" gives "[", as a plain array does.
  const [bracket] = start.replace(SCRIPT_START, '');

  async function* readItems(listKeys: string[]) {
    yield* readJsonItems(await file.open(), { isScript, listKeys });
  }

  async function findList(): Promise<ConversationList> {
    // Exports of hundreds of megabytes have one of these two shapes, and are never held as a whole.
    const listed = await surveyList(() => readItems(['conversations']));
    if (bracket === '[') return { ...listed, detectedFormat: 'bare-array' };
    if (listed.total > 0) return { ...listed, detectedFormat: 'object.conversations' };
    // An object whose list of conversations is empty comes here too, and is now read whole.
    if (bracket === '{') return findListIn(await readObject(readItems([])));
    throw new Error('Parsed JSON was neither an array nor an object — cannot find conversations.');
  }

  try {
    const list = await findList();
    return isScript ? { ...list, detectedFormat: 'x-archive-wrapper' } : list;
  } catch (error) {
    // Errors about the shape are no SyntaxError and keep their own message.
    if (!(error instanceof SyntaxError)) throw error;
    const place = isScript ? ' (after stripping X-archive wrapper)' : '';
    throw new Error(`Could not parse file as JSON${place}: ${errorMessage(error)}`, { cause: error });
  }
}

async function surveyList(readItems: () => AsyncIterable<JsonItem>) {
  // Calls readItems anew each time, so the survey below can use up one pass and leave another to
  // the caller.
  async function* read() {
    for await (const { key, value } of readItems()) if (key === undefined) yield value;
  }
  let total = 0;
  let first: unknown;
  for await (const conversation of read()) {
    // Passes over leading nulls, which still count in the total.
    first ??= conversation;
    total += 1;
  }
  return { total, first, read };
}

async function readObject(items: AsyncIterable<JsonItem>): Promise<JsonRecord> {
  const members: [string, unknown][] = [];
  for await (const { key = '', value } of items) members.push([key, value]);
  return Object.fromEntries(members);
}

function findListIn(object: JsonRecord): ConversationList {
  for (const name of ['conversations', 'chats', 'items']) {
    const list = object[name];
    if (Array.isArray(list)) return toList(`object.${name}`, list);
  }
  if (Array.isArray(object.messages)) return toList('single-conversation', [object]);
  const values = Object.values(object);
  if (values.length > 0 && values.every((value) => typeof value === 'object' && value !== null)) {
    return toList('object-map', values);
  }
  throw new Error(
    'Could not find a conversations array in the parsed JSON. Expected one of: bare array, {conversations: [...]}, {chats: [...]}, {items: [...]}, or {messages: [...]}.',
  );
}

function toList(detectedFormat: string, conversations: readonly unknown[]): ConversationList {
  return {
    detectedFormat,
    total: conversations.length,
    first: conversations[0],
    read: () => conversations,
  };
}
