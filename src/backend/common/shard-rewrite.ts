import { readFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import { fileQueue } from '../../../desktop/utils/files/work-queue.js';
import { writeFileAtomic } from '../../../desktop/utils/files/write-atomic.js';
import { isRecord, type JsonRecord } from '../../shared/records.js';

/** Gets a line's object with all its fields: answers it changed, the same one to leave the line, or null to drop it. */
export type LineEdit = (line: JsonRecord) => JsonRecord | null;

/** Rewrites a shard as a whole when the edit changes a line; every other line stays as it is, damaged ones included. */
export function rewriteShard(path: string, edit: LineEdit): Promise<boolean> {
  return fileQueue.run(resolve(path), async () => {
    const lines = (await readFile(path, 'utf8')).split(/\r?\n/);
    let isChanged = false;
    const kept = lines.flatMap((line) => {
      const value = parseLine(line);
      const edited = value && edit(value);
      if (edited === value) return [line];
      isChanged = true;
      return edited ? [JSON.stringify(edited)] : [];
    });
    if (isChanged) await writeFileAtomic(path, kept.join('\n'));
    return isChanged;
  });
}

function parseLine(line: string): JsonRecord | undefined {
  try {
    const value: unknown = JSON.parse(line);
    return isRecord(value) ? value : undefined;
  } catch {
    return undefined;
  }
}
