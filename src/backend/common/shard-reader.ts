import { randomUUID } from 'node:crypto';
import type { Stats } from 'node:fs';
import { type FileHandle, open } from 'node:fs/promises';
import { isRecord } from '../../shared/records.js';
import { parseMemoryEntry, type StoredEntry, tagValue } from './memory-entry.js';
import { storeLog } from './store-log.js';

/** What tells whether a shard was only appended to since it was read. */
export type ShardState = {
  size: number;
  modifiedMs: number;
  inode: number;
  /** The last bytes that were read: when they moved or changed, the shard was rewritten in place. */
  ending: Buffer;
};

export type ShardContent = {
  state: ShardState;
  records: StoredEntry[];
  unreadIds: Set<string>;
  /** The records follow those that are known; otherwise they replace them. */
  isAppended: boolean;
};

const LINE_FEED = 0x0a;
const ENDING_LENGTH = 64;
// Pieces keep the application responsive while a large shard is read, and a shard may outgrow the longest text.
const PIECE_LENGTH = 4 * 1024 * 1024;

export function isUnchanged({ size, mtimeMs, ino }: Stats, known: ShardState | undefined): boolean {
  return size === known?.size && mtimeMs === known.modifiedMs && ino === known.inode;
}

/** Reads a shard, or only what was appended to it since the known state; nothing when it has not changed. */
export async function readShard(
  path: string,
  known: ShardState | undefined,
): Promise<ShardContent | undefined> {
  const file = await open(path, 'r');
  try {
    const stats = await file.stat();
    if (isUnchanged(stats, known)) return undefined;
    const { size, mtimeMs, ino } = stats;
    const isAppended = known !== undefined && ino === known.inode && (await continues(file, known, size));
    const content = { records: [] as StoredEntry[], unreadIds: new Set<string>() };
    const start = isAppended ? known.size : 0;
    let ending = isAppended ? known.ending : Buffer.alloc(0);
    let rest: Buffer = Buffer.alloc(0);
    for (let position = start; position < size; ) {
      const piece = await readBytes(file, position, Math.min(PIECE_LENGTH, size - position));
      if (piece.length === 0) break;
      position += piece.length;
      const text = rest.length > 0 ? Buffer.concat([rest, piece]) : piece;
      const end = position < size ? text.lastIndexOf(LINE_FEED) + 1 : text.length;
      parseLines(path, text.toString('utf8', 0, end), content);
      rest = text.subarray(end);
      ending = Buffer.concat([ending, piece.subarray(-ENDING_LENGTH)]).subarray(-ENDING_LENGTH);
    }
    return { ...content, isAppended, state: { size, modifiedMs: mtimeMs, inode: ino, ending } };
  } finally {
    await file.close();
  }
}

async function continues(file: FileHandle, known: ShardState, size: number): Promise<boolean> {
  // A last line without its end may have grown since, so it has to be read again.
  if (size <= known.size || (known.size > 0 && known.ending.at(-1) !== LINE_FEED)) return false;
  const { ending } = known;
  return ending.equals(await readBytes(file, known.size - ending.length, ending.length));
}

async function readBytes(file: FileHandle, position: number, length: number): Promise<Buffer> {
  const { buffer, bytesRead } = await file.read(Buffer.allocUnsafe(length), 0, length, position);
  return buffer.subarray(0, bytesRead);
}

function parseLines(path: string, text: string, content: Pick<ShardContent, 'records' | 'unreadIds'>) {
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
