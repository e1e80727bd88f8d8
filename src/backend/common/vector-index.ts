import { join } from 'node:path';
import { createWorkQueue } from '../base/files/work-queue.js';
import { createBestList, type Scored } from './search-best.js';
import { storeLog } from './store-log.js';
import { listVectorShardFiles } from './vector-files.js';
import { rowVector } from './vector-rows.js';
import { scoreRecords } from './vector-scan.js';
import { readVectorShard, type VectorShard } from './vector-shard-reader.js';
import { createVectorSnapshots } from './vector-snapshots.js';

/** All vectors of a store in memory. Each use first reads what is new in the vector files, whoever wrote it. */
export type VectorIndex = ReturnType<typeof createVectorIndex>;

/** `recordNumbers` tells the record of each row; a record may have several rows. */
type IndexedShard = VectorShard & { recordNumbers: number[] };

const indexes = new Map<string, VectorIndex>();

/** One index for all managers of a store in this process. */
export function openVectorIndex(basePath: string): VectorIndex {
  const index = indexes.get(basePath) ?? createVectorIndex(basePath);
  indexes.set(basePath, index);
  return index;
}

function createVectorIndex(basePath: string) {
  const snapshots = createVectorSnapshots({ basePath });
  const reads = createWorkQueue();
  let shards: Map<string, IndexedShard> | undefined;
  // Records are numbered in the order in which they first appear.
  const recordIds: string[] = [];
  const numberOfId = new Map<string, number>();

  /** The vectors as they are on disk now. When a file cannot be read it rejects, and the next use tries again. */
  function read() {
    return reads.run('', async () => {
      const paths = await listVectorShardFiles(basePath);
      if (paths.length === 0 && shards?.size !== 0) {
        storeLog.warn(`Vector index not found under ${join(basePath, 'vectors')}`);
      }
      await forgetOthers(paths);
      const results = await Promise.allSettled(
        paths.map((path) => readVectorShard(path, shards?.get(path), snapshots)),
      );
      const present = new Map<string, IndexedShard>();
      for (const [place, result] of results.entries()) {
        const path = paths[place]!;
        const known = shards?.get(path);
        const shard = result.status === 'fulfilled' ? result.value : known;
        if (shard) present.set(path, numberRecords(shard, known));
      }
      shards = present;
      const failure = results.find((result) => result.status === 'rejected');
      if (failure) throw failure.reason;
      const isEmpty = [...present.values()].every(({ rows }) => rows.ids.length === 0);
      return { isEmpty, findNearest, firstVectors, filesWith };
    });
  }

  async function forgetOthers(paths: string[]) {
    if (!shards) return snapshots.removeOthers(paths);
    for (const path of shards.keys()) if (!paths.includes(path)) await snapshots.remove(path);
  }

  function numberRecords(shard: VectorShard, known: IndexedShard | undefined): IndexedShard {
    const recordNumbers = shard.rows === known?.rows ? known.recordNumbers : [];
    for (const id of shard.rows.ids.slice(recordNumbers.length)) {
      let number = numberOfId.get(id);
      if (number === undefined) {
        number = recordIds.push(id) - 1;
        numberOfId.set(id, number);
      }
      recordNumbers.push(number);
    }
    return { ...shard, recordNumbers };
  }

  /** The ids whose best row is most similar to the query; none without any similarity. */
  function findNearest(query: readonly number[], maxCount: number): Scored<string>[] {
    const { offer, best } = createBestList<string>(maxCount);
    scoreRecords(shards!.values(), recordIds.length, query).forEach((score, number) => {
      if (score > 0) offer(recordIds[number]!, score);
    });
    return best;
  }

  /** One vector for each id: the first in the order of the files. */
  function firstVectors(): { id: string; vector: Float32Array }[] {
    const seen = new Set<string>();
    return [...shards!.values()].flatMap(({ rows }) =>
      rows.ids.flatMap((id, row) => {
        if (seen.has(id)) return [];
        seen.add(id);
        return { id, vector: rowVector(rows, row) };
      }),
    );
  }

  function filesWith(ids: ReadonlySet<string>): string[] {
    return [...shards!].filter(([, { rows }]) => rows.ids.some((id) => ids.has(id))).map(([path]) => path);
  }

  return { read };
}
