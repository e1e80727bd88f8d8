import { createWorkSlices } from '#base/processes/work-slices.js';
import { CHAT_INPUT_TYPES, CHAT_RESPONSE_TYPES, TOOL_NODE_TYPES } from '#shared/graph/node-families.js';
import type { PastConversation } from '#shared/memory/past-conversations.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { readSide } from '#store/exchanges/group-exchanges.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { type StoredEntry, timeOf } from '#store/records/memory-entry.js';
import { conversationOf } from '#store/records/search-indexes.js';
import { type GraphMessage, listGraphMessages } from '../utils/imports/transcripts/graph-messages.js';

/** The chats in which a text was said, by how it begins. */
type ChatsByText = Map<string, string[]>;
type CanvasTalk = Record<GraphMessage['speaker'], ChatsByText>;
/** Null for a canvas with a single chat. The names are those that the user gave to chats. */
type Canvas = { talk: CanvasTalk | null; names: ReadonlyMap<string, string> };
type KnownCanvas = Canvas & { savedMs: number };

/** There is no `chat` where a canvas has a single one, and an empty one for what is not on it any more. */
export type FindChat = (entry: StoredEntry) => Pick<PastConversation, 'chat' | 'chatName'>;

const START_LENGTH = 100;

/**
 * Tells the chats of a canvas apart. What was said there names the canvas alone, and only its nodes know what belongs
 * together.
 */
export function createCanvasChats(
  memoryManager: Pick<
    MemoryManager,
    'getExchanges' | 'loadGraphDefinition' | 'readGraphSaveTime' | 'recallGraphSaveTime'
  >,
) {
  const known = new Map<string, KnownCanvas>();

  return async function findCanvasChats(entries: readonly StoredEntry[]): Promise<FindChat> {
    const slices = createWorkSlices();
    const canvases = new Map<string, Canvas>();
    for (const [id, saidMs] of listCanvases(entries)) {
      if (slices.isOver()) await slices.next();
      const canvas = await readCanvas(id, saidMs).catch(() => null);
      if (canvas) canvases.set(id, canvas);
    }
    const exchanges = await memoryManager.getExchanges();
    const chats = new Map<string, string>();
    return (entry) => {
      const { talk, names } = canvases.get(conversationOf(entry) ?? '') ?? {};
      if (!talk) return nameChat(names?.values().next().value);
      const { id, records } = exchanges.find(entry);
      const chat = chats.get(id) ?? findChat(talk, records);
      chats.set(id, chat);
      return { chat, ...nameChat(names?.get(chat)) };
    };
  };

  /** To look at hundreds of files takes long, so only those are looked at that may have changed since. */
  async function readCanvas(id: string, saidMs: number): Promise<Canvas> {
    const earlier = known.get(id);
    const changedMs = Math.max(saidMs, memoryManager.recallGraphSaveTime(id));
    if (earlier && earlier.savedMs > changedMs) return earlier;
    const savedMs = (await memoryManager.readGraphSaveTime(id)) ?? Date.now();
    if (earlier?.savedMs === savedMs) return earlier;
    const canvas = { savedMs, ...sortTalk(await memoryManager.loadGraphDefinition(id)) };
    known.set(id, canvas);
    return canvas;
  }
}

/** With the time at which something was last said there. */
function listCanvases(entries: readonly StoredEntry[]): Map<string, number> {
  const canvases = new Map<string, number>();
  for (const entry of entries) {
    const id = entry.tags?.includes('source:kestrelbay') && conversationOf(entry);
    if (id) canvases.set(id, Math.max(timeOf(entry), canvases.get(id) ?? 0));
  }
  return canvases;
}

function findChat(talk: CanvasTalk, records: readonly StoredEntry[]): string {
  const [asked, answered] = (['user', 'assistant'] as const).map((speaker) => {
    const said = records.map((record) => readSide(record, speaker)).find(Boolean) ?? '';
    return talk[speaker].get(startOf(said)) ?? [];
  }) as [string[], string[]];
  // "Go on" is said in many.
  return asked.find((chat) => answered.includes(chat)) ?? asked[0] ?? answered[0] ?? '';
}

const nameChat = (chatName: string | undefined) => (chatName ? { chatName } : {});

/** Where the user has begun several chats, all that was said in each. */
function sortTalk(graph: unknown): Canvas {
  const chatOf = joinNodes(graph);
  const talk: CanvasTalk = { user: new Map(), assistant: new Map() };
  const begun = new Set<string>();
  for (const { speaker, text, nodeId } of listGraphMessages(graph) ?? []) {
    const chat = chatOf(nodeId);
    const start = startOf(text);
    talk[speaker].set(start, [...(talk[speaker].get(start) ?? []), chat]);
    if (speaker === 'user') begun.add(chat);
  }
  const names = new Map<string, string>();
  for (const { id, data } of listOf(recordOf(graph).nodes).map(recordOf)) {
    const name = textOf(recordOf(data).chatName);
    if (name) names.set(chatOf(textOf(id)), name);
  }
  return { talk: begun.size > 1 ? talk : null, names };
}

/** Answers for each node one that stands for its whole chat. Branches of a first question have no edge between them. */
function joinNodes(graph: unknown): (nodeId: string) => string {
  const { nodes, edges } = recordOf(graph);
  const parents = new Map<string, string>();
  const find = (id: string): string => {
    let first = id;
    for (let next = parents.get(id); next !== undefined; next = parents.get(next)) first = next;
    // The next way is short.
    if (first !== id) parents.set(id, first);
    return first;
  };
  const join = (one: string, other: string) => {
    const [first, second] = [find(one), find(other)];
    if (first !== second) parents.set(second, first);
  };
  const talking = new Set<string>();
  for (const { id, type, data } of listOf(nodes).map(recordOf)) {
    const name = textOf(type);
    const isTalk = [CHAT_INPUT_TYPES, CHAT_RESPONSE_TYPES, TOOL_NODE_TYPES].some((types) => types.has(name));
    if (!isTalk) continue;
    talking.add(textOf(id));
    const branchOf = textOf(recordOf(data).branchOf);
    if (branchOf) join(branchOf, textOf(id));
  }
  for (const edge of listOf(edges).map(recordOf)) {
    const [source, target] = [textOf(edge.source), textOf(edge.target)];
    if (talking.has(source) && talking.has(target)) join(source, target);
  }
  return find;
}

const startOf = (text: string) => text.slice(0, START_LENGTH).trim();
