import { readdir, readFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { exists } from '#base/files/json-file.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { addToGroup } from '#shared/values/group-by.js';
import { type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import { CHAT_SHARDS_FOLDER } from '../records/deleted-chats.js';
import { parseRecord } from '../records/parse-record.js';
import { LINE_END, splitLines } from '../shards/growing-file.js';
import { getMemoryFilePath } from '../shards/shard-path.js';
import { rewriteShard } from '../shards/shard-rewrite.js';

/** The file of a single chat is named after its id: no start needs to read it again. */
const SEPARATED = /__gc_\w+\.jsonl$/;

/** Earlier versions kept all chats with the assistant that begin alike in one file, where they looked like one chat. */
export async function separateChats(basePath: string): Promise<void> {
  const folder = join(basePath, CHAT_SHARDS_FOLDER);
  const names = await readdir(folder).catch(() => []);
  for (const name of names.filter((name) => name.endsWith('.jsonl') && !SEPARATED.test(name))) {
    await separate(resolve(folder, name), basePath);
  }
}

async function separate(path: string, basePath: string): Promise<void> {
  const moving = new Map<string, Buffer[]>();
  const moved = new Set<string>();
  for (const line of splitLines(await readFile(path))) {
    const record = readWhole(line);
    const tags = listOf(record?.tags).map(textOf);
    if (!record || !tagValue(tags, 'conversation:')) continue;
    const type = textOf(record.type);
    const place = resolve(getMemoryFilePath(undefined, new Date(), type, tags, undefined, basePath));
    if (place === path) continue;
    addToGroup(moving, place, line);
    moved.add(keyOf(record));
  }
  for (const [place, lines] of moving) await fileQueue.run(place, () => putFirst(place, lines));
  if (moved.size > 0) {
    await rewriteShard(path, (line) => (moved.has(keyOf(line)) ? null : line), { goesWhenEmpty: true });
  }
}

async function putFirst(path: string, lines: readonly Buffer[]): Promise<void> {
  const present = (await exists(path)) ? [...splitLines(await readFile(path))] : [];
  // Some are there already when the application ended in between.
  const known = new Set(present.map((line) => keyOf(readWhole(line) ?? {})));
  const missing = lines.filter((line) => !known.has(keyOf(readWhole(line)!)));
  await writeFileAtomic(path, Buffer.concat([...missing, ...present].flatMap((line) => [line, LINE_END])));
}

/** Undefined for a damaged line, which stays where it is, byte by byte. */
function readWhole(line: Buffer): JsonRecord | undefined {
  const text = line.toString();
  const record = text.includes('\uFFFD') ? undefined : parseRecord(text);
  return typeof record?.id === 'string' ? record : undefined;
}

/** Ids were given twice: another text under the same one is another memory. */
const keyOf = ({ id, content }: JsonRecord) => JSON.stringify([id, content]);
