import { tagValue } from '#shared/memory/tag-value.js';
import { withoutTurn } from '#shared/memory/turn-tag.js';
import { readTurn } from '#shared/memory/turn-text.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { isWholeTurn, writeExchange } from '#store/exchanges/group-exchanges.js';
import { isAsking } from '#store/exchanges/join-messages.js';
import { isAskedByAi, SUMMARY_TYPES } from '#store/exchanges/user-voice.js';
import { writeForModels } from '#store/exchanges/write-for-models.js';
import { keepMarks } from '#store/privacy/told-passages.js';
import { type StoredEntry, timeOf } from '#store/records/memory-entry.js';
import { readCount, readFlag, requireText } from '../arguments.js';
import type { ToolCall } from '../built-in-tool.js';
import { clipText } from './clip-text.js';

type Message = { id: string; role?: string; timestamp?: string; text: string; clipped?: true };

const MAX_CONTENT_LENGTH = 50_000;
const MAX_MESSAGE_LENGTH = 4000;
/** Records that say something about others, or are no part of a conversation. */
const NO_MESSAGES = new Set([...SUMMARY_TYPES, 'related_edge', 'document_chunk']);

/** The role of one that has asked in the user's place. */
const ANOTHER_AI = 'another AI';

/** One memory in full or, expanded, the exchange that it stands in or sums up. */
export async function readMemory(args: JsonRecord, { memoryManager }: ToolCall) {
  const id = requireText(args, 'id');
  const memories = await memoryManager.getMemories();
  const memory = memories.find((entry) => entry.id === id);
  if (!memory) throw new Error(`No memory has the id ${id}`);

  const { type, timestamp, tags, content } = memory;
  const isSummary = SUMMARY_TYPES.includes(type);
  const record = { id, type, kind: isSummary ? 'summary' : 'record', timestamp, tags: withoutTurn(tags) };
  const exchanges = await memoryManager.getExchanges();
  if (!readFlag(args, 'expand')) {
    // A search shows an imported question with its answer, under the question's id.
    const whole = writeExchange(exchanges.find(memory));
    const { text, clipped } = clipText(writeForModels(whole.id === id ? whole : memory), MAX_CONTENT_LENGTH);
    return keepMarks({ ...record, content: text, clipped }, memory, whole);
  }

  const window = readCount(args, 'window', { fallback: 2, min: 0, max: 20 });
  const linked = isSummary ? ((await memoryManager.getRelationshipsMap()).get(id) ?? []) : [];
  const originals = memories.filter((entry) => linked.includes(entry.id) && isMessage(entry));
  // The messages of a whole turn would tell it once more.
  const toWhole = (entry: StoredEntry) => {
    const [first] = exchanges.find(entry).records;
    return isWholeTurn(first!) ? first! : entry;
  };
  const talk = originals.length > 0 ? originals.sort(byTime) : findConversation(memory, memories);
  const turns = [...new Set(talk.map(toWhole))];
  if (turns.length === 0) {
    const source = { status: 'unresolved', reason: 'No stored exchange belongs to it' };
    return keepMarks({ ...record, content, source, exchange: [] }, memory);
  }
  // A summary stands for all of its turns, so they are told from the first on.
  const place = Math.max(0, turns.indexOf(toWhole(memory)));
  const start = Math.max(0, place - window);
  const end = isSummary ? 2 * window + 1 : place + window + 1;
  const expanded = {
    ...record,
    ...(isSummary && { content }),
    source: { status: 'resolved' },
    exchange: turns.slice(start, end).flatMap(toMessages),
    omitted: { before: start, after: Math.max(0, turns.length - end) },
  };
  return keepMarks(expanded, memory);
}

/** The turns of the conversation that a memory belongs to, oldest first. */
function findConversation(memory: StoredEntry, memories: readonly StoredEntry[]): StoredEntry[] {
  const conversation = tagValue(memory.tags, 'conversation:');
  if (!conversation) return isMessage(memory) ? [memory] : [];
  const tag = `conversation:${conversation}`;
  return memories.filter((entry) => entry.tags?.includes(tag) && isMessage(entry)).sort(byTime);
}

function isMessage({ type }: StoredEntry): boolean {
  return !NO_MESSAGES.has(type);
}

function byTime(a: StoredEntry, b: StoredEntry): number {
  return timeOf(a) - timeOf(b);
}

function toMessages(entry: StoredEntry): Message[] {
  const { id, timestamp, tags, content } = entry;
  const turn = readTurn(content);
  const asker = isAskedByAi(entry) ? ANOTHER_AI : undefined;
  const parts = turn
    ? [
        { role: asker ?? 'user', text: turn.user },
        { role: 'assistant', text: turn.assistant },
      ]
    : [{ role: (isAsking(entry) && asker) || tagValue(tags, 'speaker:'), text: content }];
  return parts.map(({ role, text }) =>
    keepMarks({ id, role, timestamp, ...clipText(text, MAX_MESSAGE_LENGTH) }, entry),
  );
}
