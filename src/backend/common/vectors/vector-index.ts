import { join } from 'node:path';
import { createWorkQueue } from '#base/files/work-queue.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import { EMBEDDING_DIMENSION } from '../embeddings/embedding-model.js';
import { createBestList, type Scored } from '../search/search-best.js';
import { storeLog } from '../store-log.js';
import { createVectorCodes } from './vector-codes.js';
import { listVectorShardFiles } from './vector-files.js';
import { rowVector, type VectorRows } from './vector-rows.js';
import { readVectorShard, type VectorShard } from './vector-shard-reader.js';
import { createVectorSnapshots } from './vector-snapshots.js';

/** All vectors of a store in memory. Each use first reads what is new in the vector files, whoever wrote it. */
export type VectorIndex = ReturnType<typeof createVectorIndex>;

/** `places` tells where the code of each row is. */
type IndexedShard = VectorShard & { places: number[] };

/** So many files are read side by side. All together are a hundred megabytes, beside which no request would get its turn. */
const READ_AT_ONCE = 4;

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
  const codes = createVectorCodes();
  /** For the place of each code its record, and the row that it was made of; -1 and nothing for a free place. */
  const recordOf: number[] = [];
  const rowOf: ({ rows: VectorRows; row: number } | undefined)[] = [];
  const freePlaces: number[] = [];
  /** How many rows each record has. */
  const rowCounts: number[] = [];
  let embeddedCount = 0;

  /** The vectors as they are on disk now. When a file cannot be read it rejects, and the next use tries again. */
  function read() {
    return reads.run('', async () => {
      const paths = listVectorShardFiles(basePath);
      if (paths.length === 0 && shards?.size !== 0) {
        storeLog.warn(`Vector index not found under ${join(basePath, 'vectors')}`);
      }
      await forgetOthers(paths);
      const present = new Map<string, IndexedShard>();
      const failures: unknown[] = [];
      for (let start = 0; start < paths.length; start += READ_AT_ONCE) {
        const group = paths.slice(start, start + READ_AT_ONCE);
        const reading = group.map((path) => readVectorShard(path, shards?.get(path), snapshots));
        for (const [place, result] of (await Promise.allSettled(reading)).entries()) {
          const path = group[place]!;
          const known = shards?.get(path);
          const shard = result.status === 'fulfilled' ? result.value : known;
          if (result.status === 'rejected') failures.push(result.reason);
          if (known && known.rows !== shard?.rows) freeCodes(known);
          if (shard) present.set(path, await encodeRows(shard, known));
        }
      }
      shards = present;
      if (failures.length > 0) throw failures[0];
      const isEmpty = [...present.values()].every(({ rows }) => rows.ids.length === 0);
      return { isEmpty, findNearest, scoresOf, firstVectors, filesWith };
    });
  }

  async function forgetOthers(paths: string[]) {
    if (!shards) return snapshots.removeOthers(paths);
    for (const [path, shard] of shards) {
      if (paths.includes(path)) continue;
      freeCodes(shard);
      await snapshots.remove(path);
    }
  }

  async function encodeRows(shard: VectorShard, known: IndexedShard | undefined): Promise<IndexedShard> {
    const { rows } = shard;
    const places = rows === known?.rows ? known.places : [];
    const slices = createWorkSlices();
    for (let row = places.length; row < rows.ids.length; row++) {
      const place = freePlaces.pop() ?? recordOf.length;
      const record = numberOf(rows.ids[row]!);
      recordOf[place] = record;
      if (!rowCounts[record]) embeddedCount += 1;
      rowCounts[record] = (rowCounts[record] ?? 0) + 1;
      rowOf[place] = { rows, row };
      codes.setRow(place, rowVector(rows, row));
      places.push(place);
      if (slices.isOver()) await slices.next();
    }
    return { ...shard, places };
  }

  function numberOf(id: string): number {
    const known = numberOfId.get(id);
    if (known !== undefined) return known;
    numberOfId.set(id, recordIds.length);
    return recordIds.push(id) - 1;
  }

  function freeCodes({ places }: IndexedShard) {
    for (const place of places.splice(0)) {
      const record = recordOf[place]!;
      rowCounts[record]! -= 1;
      if (rowCounts[record] === 0) embeddedCount -= 1;
      recordOf[place] = -1;
      rowOf[place] = undefined;
      freePlaces.push(place);
    }
  }

  /** The ids whose best row is most similar to the query; none without any similarity. */
  function findNearest(queryVector: readonly number[], maxCount: number): Scored<string>[] {
    if (!(maxCount > 0)) return [];
    const query = toQuery(queryVector);
    const scores = new Map<number, number>();
    for (const place of codes.findCandidates(query, recordOf, maxCount)) {
      const source = rowOf[place];
      if (!source) continue;
      const score = multiply(rowVector(source.rows, source.row), query);
      const record = recordOf[place]!;
      if (score > (scores.get(record) ?? 0)) scores.set(record, score);
    }
    const { offer, best } = createBestList<number>(maxCount, (record, other) => record < other);
    for (const [record, score] of scores) offer(record, score);
    return best.map(({ item, score }) => ({ item: recordIds[item]!, score }));
  }

  /** How similar the best row of each of these records is to the query; those without a vector are missing. */
  function scoresOf(queryVector: readonly number[], ids: readonly string[]): Map<string, number> {
    const query = toQuery(queryVector);
    const isWanted = new Uint8Array(recordIds.length);
    for (const id of ids) isWanted[numberOfId.get(id) ?? recordIds.length] = 1;
    const scores = new Map<string, number>();
    for (let place = 0; place < recordOf.length; place++) {
      const source = isWanted[recordOf[place]!] ? rowOf[place] : undefined;
      if (!source) continue;
      const id = recordIds[recordOf[place]!]!;
      scores.set(id, Math.max(scores.get(id) ?? 0, multiply(rowVector(source.rows, source.row), query)));
    }
    return scores;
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

  /** What the last reading has found, also when it failed at some file. */
  const embedded = {
    has: (id: string): boolean => Boolean(rowCounts[numberOfId.get(id) ?? -1]),
    count: (): number => embeddedCount,
    firstVectors,
  };

  return { read, embedded };
}

/** A shorter vector counts as ending in zeros, which add nothing to a product. */
function toQuery(vector: readonly number[]): Float32Array {
  const query = new Float32Array(EMBEDDING_DIMENSION);
  query.set(vector.slice(0, EMBEDDING_DIMENSION));
  return query;
}

/** Four sums at a time: each addition to one of them would wait for the last. */
function multiply(one: Float32Array, other: Float32Array): number {
  let [first, second, third, fourth] = [0, 0, 0, 0];
  for (let at = 0; at < one.length; at += 4) {
    first += one[at]! * other[at]!;
    second += one[at + 1]! * other[at + 1]!;
    third += one[at + 2]! * other[at + 2]!;
    fourth += one[at + 3]! * other[at + 3]!;
  }
  return first + second + third + fourth;
}
