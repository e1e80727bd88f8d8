import type { MemoryRecord } from '#shared/memory/memory-search.js';
import { tagValue } from '#shared/memory/tag-value.js';

/** A conversation to read, and where in it. */
export type OpenConversation = {
  id: string;
  /** Which of the chats on a canvas; without it, that of the memory that was looked for, else all of them. */
  chat?: string;
  /** ISO 8601: the day that is shown first. */
  at?: string;
  /** The memory that was looked for. */
  memoryId?: string;
};

/** Made from conversations, but not said in them. */
const DERIVED = /(?:^|_)(?:memo|summary|keystone|notebook|document|note|insight|reflection|event)(?:_|$)/;

/** The conversation in which something was said; null for memories of other kinds. */
export function conversationOf({ id, type, tags, timestamp }: MemoryRecord): OpenConversation | null {
  const conversation = tagValue(tags, 'conversation:') ?? tagValue(tags, 'session:');
  return conversation && !DERIVED.test(type) ? { id: conversation, at: timestamp, memoryId: id } : null;
}
