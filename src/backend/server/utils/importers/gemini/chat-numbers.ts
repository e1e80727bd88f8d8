import { tagValue } from '#shared/memory/tag-value.js';
import { numberChat, readChatNumber } from '#store/imports/numbered-chats.js';
import { type StoredEntry, timeOf } from '#store/records/memory-entry.js';
import type { GeminiActivityEntry } from './activity-entry.js';

/**
 * Chats are numbered, from the oldest on. The next export may lack the oldest ones, so a chat is known again by what was
 * said in it.
 */
export function createChatNumbers() {
  const idsByMessage = new Map<string, string>();
  let next = 0;

  /** To be told of everything that earlier imports have stored. */
  function noteStored(entry: StoredEntry) {
    const id = tagValue(entry.tags, 'conversation:') ?? '';
    const number = readChatNumber(id)?.number;
    if (number === undefined) return;
    idsByMessage.set(keyOf(entry.timestamp, entry.content), id);
    next = Math.max(next, number + 1);
  }

  function findId(entries: readonly GeminiActivityEntry[]): string {
    for (const { timestamp, userMessage, aiResponse } of entries) {
      const id =
        idsByMessage.get(keyOf(timestamp, userMessage)) ?? idsByMessage.get(keyOf(timestamp, aiResponse));
      if (id !== undefined) return id;
    }
    return numberChat('gemini', next++);
  }

  return { noteStored, findId };
}

/** To the second, since pages tell no smaller parts of it. Whole texts would fill the memory. */
function keyOf(timestamp: string | undefined, text: string): string {
  return `${Math.floor(timeOf({ timestamp }) / 1000)} ${text.slice(0, 20)}`;
}
