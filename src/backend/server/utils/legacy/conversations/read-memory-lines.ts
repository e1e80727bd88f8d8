import { readConversationTitle } from '#shared/memory/conversation-title.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { randomId } from '#shared/values/random-id.js';
import { listOf, textOf } from '#shared/values/unknown-values.js';
import { parseRecord } from '#store/records/parse-record.js';
import { type Message, NODE_ID_LENGTH } from './conversation-graph.js';

/** A message as the importers store it, with what its tags tell. */
export type MemoryLine = Omit<Message, 'content'> & {
  conversationId: string;
  title?: string;
  /** Nothing where the record holds something else than text. */
  content?: string;
};

/** The records of a file of memories that belong to a conversation. */
export function readMemoryLines(text: string, logPrefix: string): MemoryLine[] {
  return text.split('\n').flatMap((line, index) => {
    if (!line.trim()) return [];
    const record = parseRecord(line);
    if (!record) console.log(`${logPrefix} Passed over line ${index + 1}, which cannot be read`);
    const tags = listOf(record?.tags).map(String);
    const conversationId = tagValue(tags, 'conversation:');
    if (!record || conversationId === undefined) return [];
    return {
      id: textOf(record.id) || randomId(NODE_ID_LENGTH),
      conversationId,
      title: readConversationTitle(record) || undefined,
      content: typeof record.content === 'string' ? record.content : undefined,
      timestamp: textOf(record.timestamp),
      speaker: tagValue(tags, 'speaker:') ?? 'unknown',
      model: tagValue(tags, 'model:') ?? 'unknown',
    };
  });
}
