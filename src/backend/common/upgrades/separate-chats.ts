import { readdir, readFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { readIfPresent } from '#base/files/json-file.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { listOf, textOf } from '#shared/values/unknown-values.js';
import { tagValue } from '../records/memory-entry.js';
import { parseRecord } from '../records/parse-record.js';
import { getMemoryFilePath } from '../shards/shard-path.js';
import { rewriteShard } from '../shards/shard-rewrite.js';

/** Earlier versions kept all chats with the assistant that begin alike in one file, where they looked like one chat. */
export async function separateChats(basePath: string): Promise<void> {
  const folder = join(basePath, 'Lumora-global', 'imported');
  const names = await readdir(folder).catch(() => []);
  for (const name of names.filter((name) => name.endsWith('.jsonl'))) {
    await separate(resolve(folder, name), basePath);
  }
}

async function separate(path: string, basePath: string): Promise<void> {
  const moving = new Map<string, string[]>();
  const movedIds = new Set<string>();
  for (const line of (await readFile(path, 'utf8')).split('\n')) {
    const { id, type, tags: given } = parseRecord(line) ?? {};
    const tags = listOf(given).map(textOf);
    // A damaged line stays, byte by byte.
    const isWhole = typeof id === 'string' && !line.includes('\uFFFD');
    if (!isWhole || !tagValue(tags, 'conversation:')) continue;
    const place = resolve(getMemoryFilePath(undefined, new Date(), textOf(type), tags, undefined, basePath));
    if (place === path) continue;
    moving.set(place, [...(moving.get(place) ?? []), line]);
    movedIds.add(id);
  }
  for (const [place, lines] of moving) {
    await fileQueue.run(place, async () => {
      const present = ((await readIfPresent(place)) ?? '').split('\n').filter(Boolean);
      // Some are there already when the application ended in between.
      const all = new Set([...lines, ...present]);
      await writeFileAtomic(place, `${[...all].join('\n')}\n`);
    });
  }
  if (movedIds.size > 0) {
    await rewriteShard(path, (line) => (movedIds.has(textOf(line.id)) ? null : line), {
      goesWhenEmpty: true,
    });
  }
}
