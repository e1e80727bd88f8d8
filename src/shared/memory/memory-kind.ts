import { ownValue } from '../values/unknown-values.js';
import type { MemoryRecord } from './memory-search.js';

const TYPE_NAMES: Record<string, string> = {
  consolidation_memo: 'memo',
  cursor_chat: 'conversation',
  chat: 'conversation',
  imported_chatgpt_memory: 'conversation',
  imported_memory: 'conversation',
  imported_twitter_memory: 'post',
  timeline_event: 'timeline',
  canvas_note: 'note',
  canvas_decision: 'decision',
  ingested_document: 'document',
};

/** Such as "conversation", wherever that was held. */
export function kindOf({ type }: Pick<MemoryRecord, 'type'>): string {
  // Some importers name the service: `gemini_conversation`.
  const spoken = /^imported_\w+_memory$|_conversation$/.test(type) && 'conversation';
  return ownValue(TYPE_NAMES, type) ?? (spoken || type.replaceAll('_', ' '));
}
