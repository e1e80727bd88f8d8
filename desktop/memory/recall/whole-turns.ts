import { HOUR_MS } from '../../../src/backend/base/clock/clock.js';
import { isArchived, type StoredEntry, tagValue, timeOf } from '../../../src/backend/common/memory-entry.js';
import type { MemoryManager } from '../../../src/backend/common/memory-manager.js';
import { conversationOf } from '../../../src/backend/common/search-indexes.js';
import type { FoundMemory } from '../../../src/backend/common/search-memories.js';
import { readTurn, writeTurn } from '../turn-text.js';

type Conversation = {
  turns: readonly StoredEntry[];
  /** Finds a turn by its id or by one of its messages. */
  places: ReadonlyMap<string, number>;
};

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
    return found ? found.turns[found.place]! : memory;
  }

  /** The ids of the turns that came right before and after. */
  async function findNeighbors(memory: FoundMemory): Promise<string[]> {
    const found = await findTurn(memory);
    if (!found) return [];
    const { turns, place } = found;
    return [turns[place - 1], turns[place + 1]].flatMap((turn) =>
      turn && Math.abs(timeOf(turn) - timeOf(memory)) < HOUR_MS ? turn.id : [],
    );
  }

  return { findWhole, findNeighbors };
}

function describeConversation(conversation: readonly StoredEntry[]): Conversation {
  const records = conversation.filter((entry) => !isArchived(entry));
  const stored = records.filter(({ type }) => type === 'conversation');
  if (stored.length === 0) return joinMessages(records);
  const places = new Map<string, number>();
  for (const [place, { id, content }] of stored.entries()) {
    places.set(id, place);
    const { user = '', assistant = '' } = readTurn(content) ?? {};
    // The last one is the most likely to be meant when a message was sent twice.
    for (const message of [user, assistant]) if (message) places.set(startOf(message), place);
  }
  return { turns: stored, places };
}

/** Imported conversations have their messages only. A turn made of two goes by the id of the question. */
function joinMessages(records: readonly StoredEntry[]): Conversation {
  const messages = records.filter(speakerOf).sort((a, b) => timeOf(a) - timeOf(b));
  const turns: StoredEntry[] = [];
  const places = new Map<string, number>();
  for (const [place, question] of messages.entries()) {
    const answer = messages[place + 1];
    if (speakerOf(question) !== 'user' || !answer || speakerOf(answer) !== 'assistant') continue;
    for (const { id } of [question, answer]) places.set(id, turns.length);
    turns.push({ ...question, content: writeTurn(question.content, answer.content) });
  }
  return { turns, places };
}

function speakerOf({ tags }: StoredEntry): string | undefined {
  return tagValue(tags, 'speaker:');
}

function startOf(message: string): string {
  return message.slice(0, MESSAGE_START_LENGTH).trim();
}
