import { createHash } from 'node:crypto';
import { withoutContext } from '#shared/memory/spoken-text.js';
import { type ChatMessage, joinText, readChatMessages } from '../utils/models/chat/chat-messages.js';

const LATEST_MESSAGES = 10;

/** The canvas joins messages that nobody has answered to the one after them. */
const BETWEEN_JOINED = /\n\n(?=\[\d{4}-\d\d-\d\d \d\d:\d\d\] )/;
const MARK_LENGTH = 16;

/** The messages of the user, each with the time before it and without the files and notes that went along. */
export function listSaid(messages: readonly unknown[]): string[] {
  return readChatMessages(messages)
    .filter(({ role }) => role === 'user')
    .flatMap(({ content }) => withoutContext(joinText(content)).split(BETWEEN_JOINED));
}

/** Of these alone is made what is kept of a conversation for later, such as its brief. */
export function readLatest(messages: readonly unknown[]): ChatMessage[] {
  return readChatMessages(messages)
    .filter(({ role }) => role === 'user' || role === 'assistant')
    .slice(-LATEST_MESSAGES);
}

/** Marks for what the user has said last, which tell nothing of it. */
export function markLatest(messages: readonly unknown[]): string[] {
  return listSaid(readLatest(messages)).map(markOf);
}

/**
 * Whether a conversation still holds all that was marked. Who changes a question, or asks it again, takes back what came of
 * it: on the new branch, nothing that was made from it may be told.
 */
export function holdsMarked(messages: readonly unknown[], marks: readonly string[]): boolean {
  const held = new Set(listSaid(messages).map(markOf));
  return marks.every((mark) => held.has(mark));
}

function markOf(text: string): string {
  return createHash('sha256').update(text.trim()).digest('hex').slice(0, MARK_LENGTH);
}
