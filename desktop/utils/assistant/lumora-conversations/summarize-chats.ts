import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { parseJson } from '#base/files/parse-json.js';
import type { OverlayConversation, OverlayConversationSummary } from '#shared/lumora/lumora-chat.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { findText } from './find-text.js';
import { readStoredConversation } from './read-conversation.js';

export const CHAT_FILE_ENDING = '.json';

export type SummarizedChat =
  | OverlayConversationSummary
  /** Not all words that were searched for stand in it. */
  | 'other'
  /** Who reads it by itself can save what is left of it. */
  | 'damaged';

/** What the list of chats tells of each file. */
export function summarizeChatFiles(paths: readonly string[], text: string): SummarizedChat[] {
  return paths.map((path) => {
    try {
      const stored: unknown = parseJson(readFileSync(path, 'utf8'));
      if (!isRecord(stored)) return 'damaged';
      return summarizeChat(readStoredConversation(basename(path, CHAT_FILE_ENDING), stored), text);
    } catch {
      return 'damaged';
    }
  });
}

export function summarizeChat(conversation: OverlayConversation, text: string): SummarizedChat {
  const { id, title, createdAt, updatedAt, messages, viewsVisited } = conversation;
  const found = findText(conversation, text);
  if (!found) return 'other';
  return {
    id,
    title: title || 'Untitled chat',
    createdAt,
    updatedAt,
    messageCount: messages.length,
    viewsVisited,
    ...found,
  };
}
