import { HOUR_MS } from '#base/clock/clock.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { isArchived, type StoredEntry, timeOf } from '#store/records/memory-entry.js';
import { conversationOf } from '#store/records/search-indexes.js';
import type { FoundMemory } from '#store/search/search-memories.js';
import { readTurn } from '../turn-text.js';
import { groupMessages, joinMessages, speakerOf } from './join-messages.js';

type Turn = {
  /** The whole turn, or the question of one. */
  start: StoredEntry;
  /** Long conversations have thousands of them, of which few are looked at. */
  write: () => StoredEntry;
  /** Its id, and the ids or beginnings of its messages. */
  keys: string[];
};

type Conversation = { turns: readonly Turn[]; places: ReadonlyMap<string, number> };

/** So much of a message tells it from others. */
const MESSAGE_START_LENGTH = 100;

/**
 * The canvas has each turn stored as a whole, and its messages once more by themselves. Only the whole tells what the
 * answer to a question was.
 */
export function createTurnFinder(memoryManager: Pick<MemoryManager, 'getConversation'>) {
  const conversations = new Map<string, Promise<Conversation>>();

  async function findTurn(memory: FoundMemory) {
    const id = conversationOf(memory);
    const isSpoken = memory.type === 'conversation' || memory.type === 'chat' || speakerOf(memory);
    if (id === undefined || !isSpoken) return undefined;
    const known = conversations.get(id) ?? memoryManager.getConversation(id).then(describeConversation);
    conversations.set(id, known);
    const { turns, places } = await known;
    const place = places.get(memory.id) ?? places.get(startOf(memory.content));
    return place === undefined ? undefined : { turns, place };
  }

  /** The whole turn that a message belongs to, or the memory itself. */
  async function findWhole(memory: FoundMemory): Promise<FoundMemory> {
    const found = await findTurn(memory);
    return found ? found.turns[found.place]!.write() : memory;
  }

  /** The ids of the turns that came right before and after. */
  async function findNeighbors(memory: FoundMemory): Promise<string[]> {
    const found = await findTurn(memory);
    if (!found) return [];
    const { turns, place } = found;
    return [turns[place - 1], turns[place + 1]].flatMap((turn) =>
      turn && Math.abs(timeOf(turn.start) - timeOf(memory)) < HOUR_MS ? turn.start.id : [],
    );
  }

  return { findWhole, findNeighbors };
}

function describeConversation(records: readonly StoredEntry[]): Conversation {
  const isWhole = ({ type }: StoredEntry) => type === 'conversation';
  const told = records
    .filter(isWhole)
    .map((turn): Turn => ({ start: turn, write: () => turn, keys: [turn.id, ...listMessages(turn)] }));
  const known = new Set(told.flatMap(({ keys }) => keys));
  // Imported conversations have their messages only, and so has what came before the canvas kept whole turns.
  const others = records.filter(
    (entry) => !isWhole(entry) && !isArchived(entry) && !known.has(startOf(entry.content)),
  );
  const joined = groupMessages(others).map(
    (messages): Turn => ({
      start: messages[0]!,
      write: () => joinMessages(messages),
      keys: messages.map(({ id }) => id),
    }),
  );
  const turns = told.filter(({ start }) => !isArchived(start));
  if (joined.length > 0) {
    turns.push(...joined);
    turns.sort((a, b) => timeOf(a.start) - timeOf(b.start));
  }
  const places = new Map<string, number>();
  // The last one is the most likely to be meant when a message was sent twice.
  for (const [place, { keys }] of turns.entries()) for (const key of keys) places.set(key, place);
  return { turns, places };
}

/** How the messages of a whole turn begin. */
function listMessages({ content }: StoredEntry): string[] {
  const { user = '', assistant = '' } = readTurn(content) ?? {};
  return [user, assistant].filter(Boolean).map(startOf);
}

function startOf(message: string): string {
  return message.slice(0, MESSAGE_START_LENGTH).trim();
}
