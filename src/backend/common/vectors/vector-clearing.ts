import { readdir, stat } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { rm } from '#base/files/rename-and-remove.js';
import { fileQueue } from '#base/files/work-queue.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { getVectorPaths } from './vector-files.js';

type ClearedVectors = {
  isLegacyFileLeft: boolean;
  shardsLeft: number;
  /** Why a file could not be deleted. */
  failure?: string;
};

/** Deletes every vector of a store; answers what could not be deleted, such as files that another program holds open. */
export async function clearVectorFiles(basePath: string): Promise<ClearedVectors> {
  const { monthsDir, legacyPath } = getVectorPaths(basePath);
  const names = await readdir(monthsDir).catch(() => []);
  const cleared: ClearedVectors = { isLegacyFileLeft: await isLeft(legacyPath), shardsLeft: 0 };
  for (const name of names.filter((each) => each.endsWith('.jsonl'))) {
    if (await isLeft(join(monthsDir, name))) cleared.shardsLeft += 1;
  }
  return cleared;

  function isLeft(path: string): Promise<boolean> {
    // In the queue of the file: the vectors of a turn that is saved just now come before or after, never in between.
    return fileQueue.run(resolve(path), async () => {
      try {
        await rm(path, { force: true });
      } catch (error) {
        cleared.failure ??= errorMessage(error);
      }
      return stat(path).then(
        () => true,
        () => false,
      );
    });
  }
}
