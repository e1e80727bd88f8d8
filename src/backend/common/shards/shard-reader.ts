import { randomUUID } from 'node:crypto';
import { tagValue } from '#shared/memory/tag-value.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { type MemoryEntry, parseMemoryEntry, type StoredEntry } from '../records/memory-entry.js';
import { conversationOf } from '../records/search-indexes.js';
import { storeLog } from '../store-log.js';
import { type FileState, type NewLines, readNewLines } from './growing-file.js';

/** What the lines of a shard hold. */
export type ShardLines = {
  records: StoredEntry[];
  /** Ids of lines that are no valid records. */
  unreadIds: string[];
  /** Why lines were passed over. */
  problems: string[];
};

export type ShardContent = NewLines & Pick<ShardLines, 'records' | 'unreadIds'>;

/** Reads a shard, or only what was appended to it since the known state; nothing when it has not changed. */
export async function readShard(
  path: string,
  known: FileState | undefined,
): Promise<ShardContent | undefined> {
  const lines = createShardLines();
  const news = await readNewLines(path, known, (text) => parseLines(text.toString(), lines));
  reportProblems(path, lines);
  return news && { ...news, ...lines };
}

export function reportProblems(path: string, { problems }: Pick<ShardLines, 'problems'>) {
  for (const problem of problems) storeLog.warn(`Skipping invalid JSONL in ${path}: ${problem}`);
}

export const createShardLines = (): ShardLines => ({ records: [], unreadIds: [], problems: [] });

/** Adds what the lines hold, and answers the same object. */
export function parseLines(text: string, lines: ShardLines): ShardLines {
  const { records, unreadIds, problems } = lines;
  for (let start = 0; start < text.length; ) {
    const end = text.indexOf('\n', start);
    const line = text.slice(start, end < 0 ? undefined : end).trim();
    start = end < 0 ? text.length : end + 1;
    if (line === '') continue;
    let value: unknown;
    try {
      value = JSON.parse(line);
      const entry = toStoredEntry(value);
      shareTags(entry, records.at(-1));
      records.push(entry);
    } catch (error) {
      // The message of a parse error quotes the line, and no log may hold what the user wrote.
      problems.push(error instanceof TypeError ? error.message : 'not valid JSON');
      if (isRecord(value) && typeof value.id === 'string') unreadIds.push(value.id);
    }
  }
  return lines;
}

function toStoredEntry(value: unknown): StoredEntry {
  const hasNoType = isRecord(value) && !value.type && Array.isArray(value.tags);
  const entry = parseMemoryEntry(
    hasNoType ? { ...value, type: typeFromTags(value.tags) ?? value.type } : value,
  );
  entry.id ||= randomUUID();
  if (isRecord(value) && value.conversationId) nameConversation(entry, value.conversationId);
  return entry as StoredEntry;
}

/** Lines from phones name their conversation in a field of its own, where all others have a tag. */
function nameConversation(entry: MemoryEntry, id: unknown) {
  if (typeof id !== 'string' || conversationOf(entry) !== undefined) return;
  entry.tags = [...(entry.tags ?? []), `conversation:${id}`];
}

/** The records of a conversation bear nearly the same tags, which would fill a fifth of the memory. */
function shareTags(entry: StoredEntry, previous: StoredEntry | undefined) {
  const { tags } = entry;
  if (!tags || !previous?.tags) return;
  let shared = 0;
  for (const [place, tag] of previous.tags.entries()) {
    if (tags[place] !== tag) continue;
    tags[place] = tag;
    shared += 1;
  }
  if (shared === tags.length && shared === previous.tags.length) entry.tags = previous.tags;
}

/** Older lines tell their type only by a tag such as "type:chat". */
function typeFromTags(tags: unknown): string | undefined {
  const texts = (tags as unknown[]).filter((tag) => typeof tag === 'string');
  return tagValue(texts, 'type:')?.split(':')[0];
}
