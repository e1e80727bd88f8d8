import { randomUUID } from 'node:crypto';
import { isRecord } from '../../shared/records.js';
import { type FileState, type NewLines, readNewLines } from './growing-file.js';
import { parseMemoryEntry, type StoredEntry, tagValue } from './memory-entry.js';
import { storeLog } from './store-log.js';

export type ShardLines = { records: StoredEntry[]; unreadIds: Set<string> };
export type ShardContent = NewLines & ShardLines;

/** Reads a shard, or only what was appended to it since the known state; nothing when it has not changed. */
export async function readShard(
  path: string,
  known: FileState | undefined,
): Promise<ShardContent | undefined> {
  const content: ShardLines = { records: [], unreadIds: new Set() };
  const news = await readNewLines(path, known, (lines) => parseLines(path, lines.toString(), content));
  return news && { ...news, ...content };
}

/** Adds what the lines of a shard hold. */
export function parseLines(path: string, text: string, content: ShardLines) {
  for (let start = 0; start < text.length; ) {
    const end = text.indexOf('\n', start);
    const line = text.slice(start, end < 0 ? undefined : end).trim();
    start = end < 0 ? text.length : end + 1;
    if (line === '') continue;
    let value: unknown;
    try {
      value = JSON.parse(line);
      content.records.push(toStoredEntry(value));
    } catch (error) {
      // The message of a parse error quotes the line, and no log may hold what the user wrote.
      const reason = error instanceof TypeError ? error.message : 'not valid JSON';
      storeLog.warn(`Skipping invalid JSONL in ${path}: ${reason}`);
      if (isRecord(value) && typeof value.id === 'string') content.unreadIds.add(value.id);
    }
  }
}

function toStoredEntry(value: unknown): StoredEntry {
  const hasNoType = isRecord(value) && !value.type && Array.isArray(value.tags);
  const entry = parseMemoryEntry(
    hasNoType ? { ...value, type: typeFromTags(value.tags) ?? value.type } : value,
  );
  entry.id ||= randomUUID();
  return entry as StoredEntry;
}

/** Older lines tell their type only by a tag such as "type:chat". */
function typeFromTags(tags: unknown): string | undefined {
  const texts = (tags as unknown[]).filter((tag) => typeof tag === 'string');
  return tagValue(texts, 'type:')?.split(':')[0];
}
