import type { DebugLog } from '#base/debug-log.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import { readConversationTitle } from '#shared/memory/conversation-title.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { listOf, textOf } from '#shared/values/unknown-values.js';
import { parseRecord } from '#store/records/parse-record.js';
import { splitLines } from '#store/shards/growing-file.js';

/** A message of a conversation, from a line of a memory file. */
export type MemoryLine = {
  conversationId: string;
  /** Undefined when the line tells none. */
  title?: string;
  /** "user", "assistant" or whatever else the line says. */
  speaker: string;
  /** The AI that wrote it in the user's place. */
  actor?: string;
  /** Nothing where the line holds something else. */
  content?: string;
  timestamp: string;
};

/** The messages of a memory file; other memories lie between them. The file may be large, so others are served meanwhile. */
export async function* readMemoryLines(file: Buffer, debugLog: DebugLog): AsyncGenerator<MemoryLine> {
  const slices = createWorkSlices();
  for (const line of splitLines(file)) {
    if (slices.isOver()) await slices.next();
    const text = line.toString().trim();
    if (!text) continue;
    const record = parseRecord(text);
    if (!record) debugLog('[memory lines] passed over a line that cannot be read');
    const tags = listOf(record?.tags).map(String);
    const conversationId = tagValue(tags, 'conversation:');
    if (!record || conversationId === undefined) continue;
    yield {
      conversationId,
      title: readConversationTitle(record) || undefined,
      speaker: tagValue(tags, 'speaker:') ?? 'unknown',
      actor: tagValue(tags, 'actor:'),
      content: typeof record.content === 'string' ? record.content : undefined,
      timestamp: textOf(record.timestamp),
    };
  }
}
