import { createWorkQueue } from '../base/files/work-queue.js';
import { createWorkSlices } from '../base/processes/work-slices.js';
import { type FileState, stateOfContent } from './growing-file.js';
import { parseLines, type ShardContent, type ShardLines } from './shard-reader.js';
import { storeJobs } from './workers/store-jobs.js';
import { runStoreJob } from './workers/store-workers.js';

/** With more of them, workers read them, and not every search looks whether other programs have changed one. */
export const MANY_SHARDS = 1000;

const READ_TOGETHER = 250;
const LOOKED_AT_TOGETHER = 5000;
/** While one batch is taken in, workers read the next ones. */
const BATCHES_AT_ONCE = 6;

/** Reads many shards at once. Answers those that were not read, since they are large or nobody can read them. */
export async function readManyShards(
  paths: readonly string[],
  takeIn: (path: string, content: ShardContent) => void,
): Promise<string[]> {
  const remaining: string[] = [];
  const turns = createWorkQueue();
  await forEachBatch(paths, READ_TOGETHER, async (batch) => {
    const contents = await runStoreJob('readFiles', batch);
    // In turn, so that together they never take longer than one slice.
    await turns.run('', () => takeInBatch(batch, contents));
  });
  return remaining;

  async function takeInBatch(batch: string[], { sizes, modifiedMs, inodes, bytes }: FileContents) {
    const slices = createWorkSlices();
    await slices.next();
    const content = Buffer.from(bytes.buffer);
    let start = 0;
    for (const [number, path] of batch.entries()) {
      const size = sizes[number]!;
      if (Number.isNaN(size)) {
        remaining.push(path);
        continue;
      }
      const ownContent = content.subarray(start, start + size);
      start += size;
      const lines: ShardLines = { records: [], unreadIds: new Set() };
      parseLines(path, ownContent.toString(), lines);
      const state = stateOfContent(ownContent, modifiedMs[number]!, inodes[number]!);
      takeIn(path, { ...lines, state, isAppended: false });
      if (slices.isOver()) await slices.next();
    }
  }
}

/** The shards that are not as they were when they were read. */
export async function findChangedShards(
  paths: readonly string[],
  states: ReadonlyMap<string, FileState>,
): Promise<string[]> {
  const changed: string[] = [];
  const look = (batch: string[]) =>
    paths.length > MANY_SHARDS ? runStoreJob('lookAtFiles', batch) : storeJobs.lookAtFiles(batch);
  await forEachBatch(paths, LOOKED_AT_TOGETHER, async (batch) => {
    const { sizes, modifiedMs, inodes } = await look(batch);
    const isChanged = (path: string, number: number) => {
      const known = states.get(path);
      const isSame =
        known?.size === sizes[number] &&
        known?.modifiedMs === modifiedMs[number] &&
        known?.inode === inodes[number];
      return !isSame;
    };
    changed.push(...batch.filter(isChanged));
  });
  return changed;
}

type FileContents = Awaited<ReturnType<typeof runStoreJob<'readFiles'>>>;

async function forEachBatch(
  paths: readonly string[],
  size: number,
  run: (batch: string[]) => Promise<void>,
): Promise<void> {
  let start = 0;
  async function runNext(): Promise<void> {
    while (start < paths.length) {
      const batch = paths.slice(start, start + size);
      start += size;
      await run(batch);
    }
  }
  await Promise.all(Array.from({ length: BATCHES_AT_ONCE }, runNext));
}
