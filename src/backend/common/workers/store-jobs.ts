import { closeSync, fstatSync, openSync, readSync, type Stats, statSync } from 'node:fs';
import { isRecord } from '#shared/values/unknown-values.js';
import { teachShard } from '../exchanges/exchange-index.js';
import { glanceAtGraphFiles } from '../graphs/graph-glances.js';
import { searchGraphFiles } from '../graphs/graph-search.js';
import { readOwnNodes } from '../graphs/own-nodes.js';
import { listTypedMessages } from '../graphs/typed-messages.js';
import { listShownPictures, listUnusedPictures } from '../pictures/list-pictures.js';
import { createRecordPacker, type PackedRecords, unpackRecords } from '../records/packed-records.js';
import { describeMemoryFiles, type FilesToDescribe } from '../shards/describe-files.js';
import { createFileStats, type FileStats } from '../shards/file-stats.js';
import { readEnding } from '../shards/growing-file.js';
import { listFilesBelow } from '../shards/list-files-below.js';
import { listStoreShards } from '../shards/shard-files.js';
import { createShardLines, parseLines, type ShardLines } from '../shards/shard-reader.js';
import { readVectorLines } from '../vectors/vector-lines.js';
import { createFactsReader, type RecordFacts } from '../words/text-part.js';
import { loadShards, saveShards } from './saved-shards.js';

export type ReadShards = FileStats & {
  /** How many records each file has. */
  counts: Uint32Array<ArrayBuffer>;
  /** The last bytes of each file. */
  endings: string[];
  /** The records of all files, in the order of the files. */
  records: PackedRecords;
  /** What was wrong in some of the files, by their numbers. */
  faults: (Omit<ShardLines, 'records'> & { file: number })[];
};

/** What a snapshot holds. */
export type IndexedShards = ReadShards & { facts: RecordFacts };

type ShardsToIndex = { basePath: string; snapshot?: string; paths: readonly string[]; shards: ReadShards };

/** Larger files fail here, and the store reads them by itself, in pieces. */
const MAX_SIZE = 1024 * 1024;
const MAX_SIZE_TOGETHER = 4 * MAX_SIZE;
/** Fewer bytes get no snapshot, since they are read again quickly enough. */
const MIN_SNAPSHOT_BYTES = MAX_SIZE / 4;

/** What takes long with a hundred thousand files or memories. Workers do it, so that requests are answered meanwhile. */
export const storeJobs = {
  listShards: async ([basePath]: readonly string[]) => listStoreShards(basePath!),

  searchGraphs: async ([query, ...paths]: readonly string[]) => searchGraphFiles(query!, paths),

  glanceAtGraphs: async (paths: readonly string[]) => glanceAtGraphFiles(paths),

  readOwnNodes: async (paths: readonly string[]) => readOwnNodes(paths),

  listTypedMessages: async (paths: readonly string[]) => listTypedMessages(paths),

  listUnusedPictures: async ([profileDir]: readonly string[]) => listUnusedPictures(profileDir!),

  listShownPictures: async ([profileDir, projectId, source]: readonly string[]) =>
    listShownPictures(profileDir!, { projectId: projectId!, source: source! }),

  listFiles: async ([folder, depth]: readonly string[]) => listFilesBelow(folder!, Number(depth)),

  describeFiles: async (files: FilesToDescribe) => describeMemoryFiles(files),
  readVectors: async ([path]: readonly string[]) => readVectorLines(path!),

  async lookAtFiles(paths: readonly string[]): Promise<FileStats> {
    const { stats, add } = createFileStats(paths.length);
    for (const [number, path] of paths.entries()) tryTo(() => add(number, statSync(path)));
    return stats;
  },

  /** Reads as many shards as make a good batch; the others have to be asked for again. */
  readShards: async (paths: readonly string[]) => readBatch(paths),

  /** Finds out what a search asks of the records that `readShards` has answered, and keeps all of it in the snapshot. It takes them over. */
  indexShards: async (read: ShardsToIndex) => indexShards(read),

  /** Writes a snapshot anew that was removed because some of its shards had changed. */
  async renewSnapshot([basePath, snapshot, ...paths]: readonly string[]): Promise<void> {
    indexShards({ basePath: basePath!, snapshot, paths, shards: readBatch(paths).shards });
  },

  loadSnapshot: async ([basePath, snapshot]: readonly string[]) => loadShards(snapshot!, basePath!),
};

export type StoreJobs = typeof storeJobs;

/** The numbers of a job's input or result, of which there may be many. */
export function listBuffers(value: unknown): ArrayBuffer[] {
  if (ArrayBuffer.isView(value)) return [value.buffer as ArrayBuffer];
  return isRecord(value) ? Object.values(value).flatMap(listBuffers) : [];
}

function indexShards({ basePath, snapshot, paths, shards }: ShardsToIndex): RecordFacts {
  // Without the records, it would look as if they held no words.
  if (shards.counts.length === 0) throw new Error('A worker that has failed took the records over');
  const reader = createFactsReader();
  const takeRecords = unpackRecords(shards.records);
  for (const count of shards.counts) for (const entry of takeRecords(count)) reader.add(entry);
  const facts = reader.finish();
  if (snapshot) saveShards(snapshot, basePath, { paths, shards: { ...shards, facts } });
  return facts;
}

/** `isLong` tells whether a snapshot saves the next start any time. */
function readBatch(paths: readonly string[]): { shards: ReadShards; isLong: boolean } {
  const { stats, add } = createFileStats(paths.length);
  const bytes = Buffer.allocUnsafe(MAX_SIZE);
  const packer = createRecordPacker();
  const counts = new Uint32Array(paths.length);
  const endings: string[] = Array(paths.length).fill('');
  const faults: ReadShards['faults'] = [];
  let length = 0;
  let count = 0;
  // One after the other: with many small files, every wait for one takes longer than its reading.
  for (; count < paths.length && length + MAX_SIZE <= MAX_SIZE_TOGETHER; count++) {
    tryTo(() => {
      const fileStats = readSmallFile(paths[count]!, bytes);
      const { size } = fileStats;
      const { records, ...fault } = parseLines(bytes.toString('utf8', 0, size), createShardLines());
      teachShard(records);
      records.forEach(packer.add);
      if (fault.problems.length > 0) faults.push({ file: count, ...fault });
      counts[count] = records.length;
      endings[count] = readEnding(bytes, size);
      length += size;
      add(count, fileStats);
    });
  }
  const sizes = stats.sizes.slice(0, count);
  const shards = { ...stats, sizes, counts, endings, records: packer.finish(), faults };
  return { shards, isLong: length >= MIN_SNAPSHOT_BYTES };
}

function readSmallFile(path: string, target: Buffer): Stats {
  const file = openSync(path, 'r');
  try {
    const stats = fstatSync(file);
    if (stats.size > MAX_SIZE) throw new Error('too large');
    if (readSync(file, target, 0, stats.size, 0) < stats.size) throw new Error('cut short meanwhile');
    return stats;
  } finally {
    closeSync(file);
  }
}

/**
 * Passes over a file that cannot be read: it gets no numbers, and whoever asked for it learns the reason by reading
 * it alone.
 */
function tryTo(read: () => void) {
  try {
    read();
  } catch {}
}
