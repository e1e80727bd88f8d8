import {
  isArchived,
  newestFirst,
  type StoredEntry,
  timeOf,
} from '../../../../src/backend/common/memory-entry.js';
import { readTurn } from '../../../memory/turn-text.js';
import { readTag } from '../semantic-types/read-tag.js';
import { isUserVoiceMemory } from '../semantic-types/user-voice.js';

type OwnMessage = { text: string; entry: StoredEntry };

/** What the user wrote in conversations after that time, newest first. */
export function listOwnMessages(memories: readonly StoredEntry[], sinceMs: number): OwnMessage[] {
  const recent = memories.filter((entry) => timeOf(entry) > sinceMs && !isArchived(entry));
  return newestFirst(recent).flatMap((entry) => {
    const text = readOwnWords(entry);
    return text ? [{ text, entry }] : [];
  });
}

function readOwnWords(entry: StoredEntry): string | undefined {
  // Other programs talk with the models too.
  if (!['user', 'human', undefined].includes(readTag(entry.tags, 'actor'))) return undefined;
  if (entry.type === 'conversation') return readTurn(entry.content)?.user;
  // Without a speaker it is a page or a document.
  return readTag(entry.tags, 'speaker') && isUserVoiceMemory(entry) ? entry.content : undefined;
}
