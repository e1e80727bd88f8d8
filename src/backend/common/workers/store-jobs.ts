import { closeSync, fstatSync, openSync, readSync, type Stats, statSync } from 'node:fs';
import { glanceAtGraphFiles } from '../graphs/graph-glances.js';
import { readGraphNotes } from '../graphs/graph-notes.js';
import { searchGraphFiles } from '../graphs/graph-search.js';
import { listTypedMessages } from '../graphs/typed-messages.js';
import { listNamedPictures, listShownFiles, listShownPictures } from '../imports/shown-pictures.js';
import { createRecordPacker, type PackedRecords } from '../records/packed-records.js';
import { type Description, describeMemoryFiles } from '../shards/describe-files.js';
import { readEnding } from '../shards/growing-file.js';
import { listFilesBelow } from '../shards/list-files-below.js';
import { listStoreShards } from '../shards/shard-files.js';
import { createShardLines, parseLines, type ShardLines } from '../shards/shard-reader.js';
import { readVectorLines } from '../vectors/vector-lines.js';
import { createFactsReader, type RecordFacts } from '../words/text-part.js';
import { loadShards, saveShards } from './saved-shards.js';

/** What each file's attributes say; no numbers for a file that cannot be read. */
type FileStats = Record<'sizes' | 'modifiedMs' | 'inodes', Float64Array<ArrayBuffer>>;

export type ReadShards = FileStats & {
  /** How many records each file has. */
  counts: Uint32Array<ArrayBuffer>;
  /** The last bytes of each file. */
  endings: string[];
  /** The records of all files, in the order of the files. */
  records: PackedRecords;
  facts: RecordFacts;
  /** What was wrong in some of the files, by their numbers. */
  faults: (Omit<ShardLines, 'records'> & { file: number })[];
};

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

  readGraphNotes: async (paths: readonly string[]) => readGraphNotes(paths),

  listTypedMessages: async (paths: readonly string[]) => listTypedMessages(paths),

  listShownPictures: async ([profileRoot]: readonly string[]) => listShownPictures(profileRoot!),

  listNamedPictures: async ([profileRoot]: readonly string[]) => listNamedPictures(profileRoot!),

  listShownFiles: async ([profileRoot, projectId, source, ...paths]: readonly string[]) =>
    listShownFiles(profileRoot!, { projectId: projectId!, source: source!, paths }),

  listFiles: async ([folder, depth]: readonly string[]) => listFilesBelow(folder!, Number(depth)),

  describeFiles: async ([folder, description, ...names]: readonly string[]) =>
    describeMemoryFiles(folder!, description as Description, names),

  readVectors: async ([path]: readonly string[]) => readVectorLines(path!),

  async lookAtFiles(paths: readonly string[]): Promise<FileStats> {
    const { stats, add } = createFileStats(paths.length);
    for (const [number, path] of paths.entries()) tryTo(() => add(number, statSync(path)));
    return stats;
  },

  /**
   * Reads as many shards as make a good batch; the others have to be asked for again. What takes long to read is kept
   * in the snapshot.
   */
  async readShards([basePath, snapshot, ...paths]: readonly string[]): Promise<
    ReadShards & { isSaved: boolean }
  > {
    const { shards, length } = readBatch(paths);
    const isSaved = length >= MIN_SNAPSHOT_BYTES && saveShards(snapshot!, basePath!, { paths, shards });
    return { ...shards, isSaved };
  },

  /** Writes a snapshot anew that was removed because some of its shards had changed. */
  renewSnapshot: async ([basePath, snapshot, ...paths]: readonly string[]) =>
    saveShards(snapshot!, basePath!, { paths, shards: readBatch(paths).shards }),

  loadSnapshot: async ([basePath, snapshot]: readonly string[]) => loadShards(snapshot!, basePath!),
};

export type StoreJobs = typeof storeJobs;

/** `length` is how many bytes were read. */
function readBatch(paths: readonly string[]): { shards: ReadShards; length: number } {
  const { stats, add } = createFileStats(paths.length);
  const bytes = Buffer.allocUnsafe(MAX_SIZE);
  const facts = createFactsReader();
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
      for (const entry of records) {
        facts.add(entry);
        packer.add(entry);
      }
      if (fault.problems.length > 0) faults.push({ file: count, ...fault });
      counts[count] = records.length;
      endings[count] = readEnding(bytes, size);
      length += size;
      add(count, fileStats);
    });
  }
  const sizes = stats.sizes.slice(0, count);
  const [records, recordFacts] = [packer.finish(), facts.finish()];
  return { length, shards: { ...stats, sizes, counts, endings, records, facts: recordFacts, faults } };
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

function createFileStats(count: number) {
  const createNumbers = () => new Float64Array(count).fill(Number.NaN);
  const stats: FileStats = { sizes: createNumbers(), modifiedMs: createNumbers(), inodes: createNumbers() };
  function add(number: number, { size, mtimeMs, ino }: Stats) {
    stats.sizes[number] = size;
    stats.modifiedMs[number] = mtimeMs;
    stats.inodes[number] = ino;
  }
  return { stats, add };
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
