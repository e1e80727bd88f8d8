import type { Dirent } from 'node:fs';
import { readdir, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { DebugLog } from '../../../../src/backend/base/debug-log.js';
import type { DescribedFile, FileDetails } from '../../../../src/backend/common/describe-files.js';
import { runStoreJob } from '../../../../src/backend/common/workers/store-workers.js';
import { findSourceFolder, findWithin, listEntries, type SourceFolder } from './source-folder.js';

type MemorySourceFile = DescribedFile & {
  /** For notes from OneNote the path below their folder, with "/" on every system. */
  name: string;
  path: string;
};

type ListOptions = { memoryPath: string; source: string; subfolder: string; debugLog: DebugLog };

const BATCH_SIZE = 1000;
const BATCHES_AT_ONCE = 4;

/** Newest first. */
export async function listSourceFiles(options: ListOptions): Promise<MemorySourceFile[]> {
  const { memoryPath, source, subfolder, debugLog } = options;
  const folder = await findSourceFolder(memoryPath, source, subfolder);
  const root = findWithin(memoryPath, folder.path);
  if (!root) return [];
  const names = await listNames(root, folder, debugLog);
  const files: (MemorySourceFile | undefined)[] = Array(names.length);
  let start = 0;
  async function describeNext(): Promise<void> {
    // An import may leave a hundred thousand conversations, each in a file of its own.
    while (start < names.length) {
      const first = start;
      start += BATCH_SIZE;
      const batch = names.slice(first, start);
      const paths = batch.map((name) => join(root!, name));
      const described =
        folder.depth > 0
          ? await Promise.all(batch.map((name) => describeNote(root!, name, source === 'Notes')))
          : await runStoreJob('describeFiles', paths);
      for (const [place, details] of described.entries()) {
        if (details) files[first + place] = { name: batch[place]!, path: paths[place]!, ...details };
        else debugLog('[Memory] source file not readable');
      }
    }
  }
  await Promise.all(Array.from({ length: BATCHES_AT_ONCE }, describeNext));
  return files
    .filter((file) => file !== undefined)
    .sort((a, b) => b.modified.getTime() - a.modified.getTime());
}

async function listNames(root: string, folder: SourceFolder, debugLog: DebugLog): Promise<string[]> {
  return listBelow(await listEntries(root), '', folder.depth);

  async function listBelow(entries: Dirent[], parent: string, depth: number): Promise<string[]> {
    const names: string[] = [];
    for (const entry of entries) {
      const name = parent + entry.name;
      if (entry.isFile() && folder.isShown(entry.name)) names.push(name);
      if (!entry.isDirectory() || depth === 0) continue;
      const content = await readdir(join(root, name), { withFileTypes: true }).catch(() => {
        debugLog('[Memory] source folder not readable');
        return [];
      });
      names.push(...(await listBelow(content, `${name}/`, depth - 1)));
    }
    return names;
  }
}

async function describeNote(
  root: string,
  name: string,
  isNotebook: boolean,
): Promise<DescribedFile | undefined> {
  const stats = await stat(join(root, name)).catch(() => undefined);
  const isConversation = isNotebook && name.toLowerCase().endsWith('.jsonl');
  const details: FileDetails = { type: isConversation ? 'conversation' : 'unknown', title: basename(name) };
  return stats && { size: stats.size, modified: stats.mtime, ...details };
}
