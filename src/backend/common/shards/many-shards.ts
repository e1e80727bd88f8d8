import { createWorkQueue } from '#base/files/work-queue.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import { noteTaught } from '../records/learned.js';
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
/** Later there is less to read, such as what an import brings, and beside that each worker would fill more memory. */
const LATER_AT_ONCE = 2;
/** Each batch takes its place in memory twice until its words are known. */
const MAX_UNINDEXED = 32;

/** `snapshot` is the path of the copy that holds the shard, see `shard-snapshots.ts`. */
export type ShardState = FileState & { snapshot?: string };

const NO_IDS: string[] = [];

type TakenShard = { path: string; content: ShardContent & { state: ShardState } };

/** Gets shards in batches, with what a search asks of their records. */
type TakeIn<Facts> = (shards: TakenShard[], facts: Facts) => void | Promise<void>;

type Store = { basePath: string; snapshots: ShardSnapshots };

/**
 * Reads many small shards. Answers the paths of those that have to be read one by one. Their words are looked at when all
 * are read, since that takes most of the time, and only searches need it.
 */
export async function readManyShards(
  { basePath, snapshots }: Store,
  paths: readonly string[],
  takeIn: TakeIn<Promise<RecordFacts>>,
  { isFirst }: { isFirst: boolean },
): Promise<string[]> {
  const atOnce = isFirst ? BATCHES_AT_ONCE : LATER_AT_ONCE;
  const remaining: string[] = [];
  const turns = createWorkQueue();
  const unindexed: (() => Promise<void>)[] = [];
  const indexNext = () => unindexed.shift()?.();
  let isOver = false;
  // At least two batches for each that is read at the same time, so that no worker waits long for another one. Large
  // files fill a batch before it has so many.
  const size = Math.min(READ_TOGETHER, Math.ceil(paths.length / (2 * atOnce)));
  try {
    await forEachBatch(paths, { size, atOnce }, async (batch) => {
      const { shards, isLong } = await runStoreJob('readShards', batch);
      const readPaths = batch.slice(0, shards.sizes.length);
      const snapshot = isLong ? snapshots.newPath() : undefined;
      if (snapshot) snapshots.note(snapshot, readPaths);
      let index = async () => {};
      const facts = new Promise<RecordFacts>((resolve) => {
        index = async () => {
          const indexing = runStoreJob('indexShards', { basePath, snapshot, paths: readPaths, shards });
          resolve(indexing);
          await indexing.catch(() => {});
          if (snapshot) await snapshots.noteSaved(snapshot);
        };
      });
      try {
        // Batches are taken in one after the other, so that together they never hold up requests for longer than one
        // slice.
        await turns.run('', async () => takeIn(await unpackBatch(batch, shards, remaining, snapshot), facts));
      } finally {
        // Not before: what is handed over cannot be read here any more.
        unindexed.push(index);
        // Another batch has failed meanwhile.
        if (isOver) void indexAll();
      }
      if (unindexed.length > MAX_UNINDEXED) await indexNext();
      // The files that would have made the batch too large go into another one.
      return batch.slice(readPaths.length);
    });
  } finally {
    isOver = true;
    for (let lane = 0; lane < atOnce; lane++) void indexAll();
  }
  return remaining;

  async function indexAll() {
    while (unindexed.length > 0) await indexNext();
  }
}

/** Takes in what earlier starts have read of shards that are still the same. */
export async function loadSavedShards(
  { basePath, snapshots }: Store,
  isKnown: (path: string) => boolean,
  takeIn: TakeIn<RecordFacts>,
): Promise<void> {
  const turns = createWorkQueue();
  await forEachBatch(await snapshots.list(), { size: 1 }, async ([snapshot]) => {
    const saved = await runStoreJob('loadSnapshot', [basePath, snapshot!]);
    if (!saved) return [];
    const { paths, shards } = saved;
    await turns.run('', async () => {
      // Another snapshot holds some of the same shards, since two processes have saved them. One copy is enough.
      if (paths.some((path, number) => !Number.isNaN(shards.sizes[number]) && isKnown(path))) {
        return snapshots.remove(snapshot!);
      }
      snapshots.note(snapshot!, paths);
      await takeIn(await unpackBatch(paths, shards, [], snapshot), shards.facts);
    });
    return [];
  });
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
    const fault = faults.find(({ file }) => file === number);
    if (fault) reportProblems(path, fault);
    const unreadIds = fault?.unreadIds ?? NO_IDS;
    const state = {
      size,
      modifiedMs: modifiedMs[number]!,
      inode: inodes[number]!,
      ending: endings[number]!,
      snapshot,
    };
    const content = { records: takeRecords(counts[number]!), unreadIds, state, isAppended: false };
    noteTaught(content.records);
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
  await forEachBatch(paths, { size: LOOKED_AT_TOGETHER }, async (batch) => {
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
  { size, atOnce = BATCHES_AT_ONCE }: { size: number; atOnce?: number },
  run: (batch: string[]) => Promise<string[]>,
): Promise<void> {
  const waiting = splitIntoBatches(paths, size);
  let running = 0;
  const startOthers = () => Promise.all(Array.from({ length: atOnce - running }, runNext));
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
  const placeOf = (number: number) => Math.ceil((number * paths.length) / count);
  return Array.from({ length: count }, (_, number) => paths.slice(placeOf(number), placeOf(number + 1)));
}
