import { readFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import { rm } from '#base/files/rename-and-remove.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { parseRecord } from '../records/parse-record.js';
import { LINE_END, splitLines } from './growing-file.js';

/** Gets a line's object with all its fields: answers it changed, the same one to leave the line, or null to drop it. */
export type LineEdit = (line: JsonRecord) => JsonRecord | null;

export type RewriteOptions = {
  /** What the shard was made from is gone as well, so nothing can fill it again: its name would only tell what it held. */
  goesWhenEmpty?: boolean;
};

/** Rewrites a shard as a whole when the edit changes a line; every other line stays as it is, damaged ones included. */
export function rewriteShard(
  path: string,
  edit: LineEdit,
  { goesWhenEmpty = false }: RewriteOptions = {},
): Promise<boolean> {
  return fileQueue.run(resolve(path), async () => {
    let isChanged = false;
    // As bytes: turned into text and back, a line that is damaged or in another encoding would lose what it holds.
    const kept = [...splitLines(await readFile(path))].flatMap((line) => {
      // Trimmed as for a read, which passes over the byte order mark that some editors put before the first line.
      const value = parseRecord(line.toString().trim());
      const edited = value && edit(value);
      if (edited === value) return [line, LINE_END];
      isChanged = true;
      return edited ? [Buffer.from(JSON.stringify(edited)), LINE_END] : [];
    });
    if (isChanged && kept.length === 0 && goesWhenEmpty) {
      await rm(path);
      return true;
    }
    // An empty shard would pass for one that never got its lines, and be filled again with what was deleted.
    if (isChanged) await writeFileAtomic(path, kept.length > 0 ? Buffer.concat(kept) : LINE_END);
    return isChanged;
  });
}
