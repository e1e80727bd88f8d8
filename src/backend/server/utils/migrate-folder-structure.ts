import { existsSync } from 'node:fs';
import { mkdir, readdir, stat } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { moveFile } from '#base/files/move-file.js';
import { fileQueue } from '#base/files/work-queue.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { defaultMemoryRoot } from '#store/shards/shard-path.js';

export type MigrationReport = {
  success: boolean;
  /** Such as "Claude: 12 files". */
  migrated: string[];
  errors: string[];
};

const PROVIDERS = ['Claude', 'Gemini', 'Lumora', 'Cursor'];
/** The persona's own files, which lie beside the conversations. */
const LUMORA_FILES = new Set([
  'keystones.json',
  'revisions.jsonl',
  'pairwise-audit-state.json',
  'backfilled.json',
]);

/**
 * Earlier versions kept imported conversations in the folder of their provider itself. Moves them to its `imported`
 * folder, where they are looked for today; one whose name is taken there stays.
 */
export async function migrateFolderStructure(memoryPath = defaultMemoryRoot()): Promise<MigrationReport> {
  const migrated: string[] = [];
  const errors: string[] = [];
  for (const provider of PROVIDERS) {
    const folder = join(memoryPath, provider);
    if (!existsSync(folder)) continue;
    // Cursor's is created only when there is something for it.
    if (provider !== 'Cursor') await mkdir(join(folder, 'imported'), { recursive: true });
    try {
      const count = await moveLooseFiles(provider, folder);
      if (count > 0) migrated.push(`${provider}: ${count} files`);
    } catch (error) {
      errors.push(`Error processing ${provider}: ${errorMessage(error)}`);
    }
  }
  return { success: errors.length === 0, migrated, errors };

  /** Answers how many were moved. */
  async function moveLooseFiles(provider: string, folder: string): Promise<number> {
    const names = await listLooseFiles(provider, folder);
    if (names.length > 0) await mkdir(join(folder, 'imported'), { recursive: true });
    let count = 0;
    for (const name of names) {
      try {
        if (await moveUnlessTaken(join(folder, name), join(folder, 'imported', name))) count += 1;
      } catch (error) {
        errors.push(`Failed to move ${provider}/${name}: ${errorMessage(error)}`);
      }
    }
    return count;
  }
}

async function listLooseFiles(provider: string, folder: string): Promise<string[]> {
  const loose: string[] = [];
  for (const name of await readdir(folder)) {
    if (!/\.jsonl?$/.test(name) || (provider === 'Lumora' && LUMORA_FILES.has(name))) continue;
    if ((await stat(join(folder, name))).isFile()) loose.push(name);
  }
  return loose;
}

function moveUnlessTaken(from: string, to: string): Promise<boolean> {
  // An import that creates the file at this moment would lose it.
  return fileQueue.run(resolve(to), async () => {
    if (existsSync(to)) return false;
    await moveFile(from, to);
    return true;
  });
}
