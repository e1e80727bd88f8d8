import { createWorkQueue } from '#base/files/work-queue.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import { unpackRecords } from '../records/packed-records.js';
import type { RecordFacts } from '../words/text-part.js';
import { type ReadShards, storeJobs } from '../workers/store-jobs.js';
import { runStoreJob } from '../workers/store-workers.js';
import type { FileState } from './growing-file.js';
import { reportProblems, type ShardContent } from './shard-reader.js';
import type { ShardSnapshots } from './shard-snapshots.js';

/** With more of them, workers read them, and not every search looks whether other programs have changed one. */
export const MANY_SHARDS = 1000;

const READ_TOGETHER = 2000;
const LOOKED_AT_TOGETHER = 5000;
/** While one batch is taken in, workers read the next ones. */
const BATCHES_AT_ONCE = 5;

/** `snapshot` is the path of the copy that holds the shard, see `shard-snapshots.ts`. */
export type ShardState = FileState & { snapshot?: string };

type TakenShard = { path: string; content: ShardContent & { state: ShardState } };

/** Gets shards in batches, with what a search asks of their records. */
type TakeIn = (shards: TakenShard[], facts: RecordFacts) => void | Promise<void>;

type Store = { basePath: string; snapshots: ShardSnapshots };

/** Reads many small shards. Answers the paths of those that have to be read one by one. */
export async function readManyShards(
  { basePath, snapshots }: Store,
  paths: readonly string[],
  takeIn: TakeIn,
): Promise<string[]> {
  const remaining: string[] = [];
  const turns = createWorkQueue();
  // At least two batches for each that is read at the same time, so that no worker waits long for another one. Large
  // files fill a batch before it has so many.
  const size = Math.min(READ_TOGETHER, Math.ceil(paths.length / (2 * BATCHES_AT_ONCE)));
  await forEachBatch(paths, size, async (batch) => {
    const snapshot = snapshots.newPath();
    const read = await runStoreJob('readShards', [basePath, snapshot, ...batch]);
    if (read.isSaved) snapshots.note(snapshot, batch.slice(0, read.sizes.length));
    // Batches are taken in one after the other, so that together they never hold up requests for longer than one
    // slice.
    const savedIn = read.isSaved ? snapshot : undefined;
    await turns.run('', async () => takeIn(await unpackBatch(batch, read, remaining, savedIn), read.facts));
    // The files that would have made the batch too large go into another one.
    return batch.slice(read.sizes.length);
  });
  return remaining;
}

/** Takes in what earlier starts have read of shards that are still the same; answers the others. */
export async function loadSavedShards(
  { basePath, snapshots }: Store,
  listing: Promise<readonly string[]>,
  takeIn: TakeIn,
): Promise<string[]> {
  const collecting = collectInSlices(listing);
  // It is awaited below. If it fails while the first snapshots are still being loaded, that must not end the process.
  collecting.catch(() => {});
  const turns = createWorkQueue();
  await forEachBatch(await snapshots.list(), 1, async ([snapshot]) => {
    const saved = await runStoreJob('loadSnapshot', [basePath, snapshot!]);
    if (!saved) return [];
    const { paths, shards } = saved;
    const missing = await collecting;
    const readPaths = paths.filter((_, number) => !Number.isNaN(shards.sizes[number]));
    const found = readPaths.filter((path) => missing.delete(path));
    if (found.length < readPaths.length) {
      // Another snapshot holds some of the same shards, since two processes have saved them. One copy is enough.
      for (const path of found) missing.add(path);
      await snapshots.remove(snapshot!);
      return [];
    }
    snapshots.note(snapshot!, paths);
    await turns.run('', async () => takeIn(await unpackBatch(paths, shards, [], snapshot), shards.facts));
    return [];
  });
  return [...(await collecting)];
}

async function collectInSlices(listing: Promise<readonly string[]>): Promise<Set<string>> {
  const paths = new Set<string>();
  const slices = createWorkSlices();
  for (const path of await listing) {
    paths.add(path);
    if (slices.isOver()) await slices.next();
  }
  return paths;
}

async function unpackBatch(
  paths: readonly string[],
  { sizes, modifiedMs, inodes, counts, endings, records, faults }: ReadShards,
  remaining: string[],
  snapshot: string | undefined,
): Promise<TakenShard[]> {
  const shards: TakenShard[] = [];
  const slices = createWorkSlices();
  await slices.next();
  const takeRecords = unpackRecords(records);
  for (const [number, size] of sizes.entries()) {
    const path = paths[number]!;
    if (Number.isNaN(size)) {
      remaining.push(path);
      continue;
    }
    const { unreadIds = [], problems = [] } = faults.find(({ file }) => file === number) ?? {};
    reportProblems(path, { problems });
    const state = {
      size,
      modifiedMs: modifiedMs[number]!,
      inode: inodes[number]!,
      ending: endings[number]!,
      snapshot,
    };
    const content = { records: takeRecords(counts[number]!), unreadIds, state, isAppended: false };
    shards.push({ path, content });
    if (slices.isOver()) await slices.next();
  }
  return shards;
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
    for (const [number, path] of batch.entries()) {
      const known = states.get(path);
      const isSame =
        known?.size === sizes[number] &&
        known?.modifiedMs === modifiedMs[number] &&
        known?.inode === inodes[number];
      if (!isSame) changed.push(path);
    }
    return [];
  });
  return changed;
}

/**
 * Runs several batches at once. The paths that a run answers were left over: they go into new batches, each with as
 * many as that run has managed.
 */
async function forEachBatch(
  paths: readonly string[],
  size: number,
  run: (batch: string[]) => Promise<string[]>,
): Promise<void> {
  const waiting = splitIntoBatches(paths, size);
  let running = 0;
  const startOthers = () => Promise.all(Array.from({ length: BATCHES_AT_ONCE - running }, runNext));
  async function runNext(): Promise<void> {
    const batch = waiting.shift();
    if (!batch) return;
    running += 1;
    const left = await run(batch);
    running -= 1;
    waiting.push(...splitIntoBatches(left, batch.length - left.length));
    await startOthers();
  }
  await startOthers();
}

function splitIntoBatches(paths: readonly string[], size: number): string[][] {
  const count = Math.ceil(paths.length / size) || 0;
  return Array.from({ length: count }, (_, number) => paths.slice(number * size, (number + 1) * size));
}
