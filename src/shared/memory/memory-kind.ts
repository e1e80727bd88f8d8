import { ownValue } from '../values/unknown-values.js';
import type { MemoryRecord } from './memory-search.js';

const TYPE_NAMES: Record<string, string> = {
  consolidation_memo: 'memo',
  cursor_chat: 'conversation',
  chat: 'conversation',
  imported_twitter_memory: 'post',
  timeline_event: 'timeline',
  canvas_note: 'note',
  canvas_decision: 'decision',
  canvas_chat: 'conversation',
  ingested_document: 'document',
  attached_file: 'document',
  todo: 'to-do',
  writing_piece: 'article',
  news_story: 'news',
};

/** Some importers name the service: `gemini_conversation`. */
const IMPORTED_TALK = /^imported_(?:\w+_)?memory$|_conversation$/;

/** Such as "conversation", wherever that was held. */
export function kindOf({ type }: Pick<MemoryRecord, 'type'>): string {
  return (
    ownValue(TYPE_NAMES, type) ?? (IMPORTED_TALK.test(type) ? 'conversation' : type.replaceAll('_', ' '))
  );
}
