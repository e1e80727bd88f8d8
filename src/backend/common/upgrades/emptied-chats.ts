import { readdir, stat } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { rm } from '#base/files/rename-and-remove.js';
import { fileQueue } from '#base/files/work-queue.js';
import { CHAT_SHARDS_FOLDER } from '../records/deleted-chats.js';
import { LINE_END } from '../shards/growing-file.js';

/**
 * Of each chat with the assistant that was deleted, earlier versions left a file without a line, whose name tells how the chat
 * began.
 */
export async function removeEmptiedChats(basePath: string): Promise<void> {
  const folder = join(basePath, CHAT_SHARDS_FOLDER);
  const names = await readdir(folder).catch(() => []);
  for (const name of names.filter((name) => name.endsWith('.jsonl'))) {
    const path = resolve(folder, name);
    await fileQueue.run(path, async () => {
      if ((await stat(path)).size <= LINE_END.length) await rm(path);
    });
  }
}
