import { statSync } from 'node:fs';
import { isMissing } from '#base/files/json-file.js';
import { type FileState, isUnchanged } from '../shards/growing-file.js';
import { storeLog } from '../store-log.js';
import { runStoreJob } from '../workers/store-workers.js';
import { readVectorLines } from './vector-lines.js';
import { appendRows, type VectorRows } from './vector-rows.js';
import type { VectorSnapshots } from './vector-snapshots.js';

/** A vector file as far as it has been read. New rows are added to `rows`; a rewritten file gets new `rows`. */
export type VectorShard = {
  state: FileState;
  rows: VectorRows;
  /** How much of the file the snapshot does not hold. */
  unsavedBytes: number;
};

// Fewer bytes get no snapshot, since they are read again from the text quickly enough.
const MIN_SNAPSHOT_BYTES = 1024 * 1024;

/** Reads what is new in a vector file; nothing when the file is gone. */
export async function readVectorShard(
  path: string,
  current: VectorShard | undefined,
  snapshots: VectorSnapshots,
): Promise<VectorShard | undefined> {
  try {
    const known = current ?? (await snapshots.load(path));
    // There is one for each month, and the way of each through the thread pool would take longer than all looks together.
    const stats = statSync(path);
    if (isUnchanged(stats, known?.state)) return known;
    const isOther = stats.ino !== known?.state.inode;
    const news =
      isOther && stats.size > MIN_SNAPSHOT_BYTES
        ? await runStoreJob('readVectors', [path])
        : await readVectorLines(path, known?.state);
    if (!news) return known;
    const { state, isAppended, rows: added } = news;
    if (known && isAppended) {
      appendRows(known.rows, added);
      const unsavedBytes = known.unsavedBytes + state.size - known.state.size;
      return saveWhenLarge({ state, rows: known.rows, unsavedBytes });
    }
    await snapshots.remove(path);
    return saveWhenLarge({ state, rows: added, unsavedBytes: state.size });
  } catch (error) {
    if (isMissing(error)) return undefined;
    throw error;
  }

  function saveWhenLarge(shard: VectorShard): VectorShard {
    if (shard.unsavedBytes < MIN_SNAPSHOT_BYTES) return shard;
    // Nobody waits for it: without the copy, the next start only takes longer.
    snapshots.save(path, shard).catch((error) => storeLog.warn('A vector snapshot was not saved:', error));
    return { ...shard, unsavedBytes: 0 };
  }
}
