import { closeSync, fstatSync, openSync, readSync, type Stats, statSync } from 'node:fs';
import { describeMemoryFiles } from '../describe-files.js';
import { searchGraphFiles } from '../graph-search.js';
import { listStoreShards } from '../shard-files.js';
import { createShardLines, parseLines } from '../shard-reader.js';
import { createFactsReader, type RecordFacts } from '../words/text-part.js';

/** What each file's attributes say; no numbers for a file that cannot be read. */
export type FileStats = Record<'sizes' | 'modifiedMs' | 'inodes', Float64Array<ArrayBuffer>>;

export type ShardTexts = FileStats & {
  /** The contents, one behind the other. */
  bytes: Uint8Array<ArrayBuffer>;
  /** Those of all records in them. */
  facts: RecordFacts;
};

/** Larger ones are read in pieces by those who need them. */
const MAX_SIZE = 1024 * 1024;
const MAX_SIZE_TOGETHER = 8 * MAX_SIZE;

/** What takes long with a hundred thousand files or memories. Workers do it, so that requests are answered meanwhile. */
export const storeJobs = {
  listShards: ([basePath]: readonly string[]) => listStoreShards(basePath!),

  searchGraphs: async ([query, ...paths]: readonly string[]) => searchGraphFiles(query!, paths),

  describeFiles: async (paths: readonly string[]) => describeMemoryFiles(paths),

  async lookAtFiles(paths: readonly string[]): Promise<FileStats> {
    const { stats, add } = createFileStats(paths.length);
    for (const [number, path] of paths.entries()) tryTo(() => add(number, statSync(path)));
    return stats;
  },

  /** As many as make a good batch; the others have to be asked for again. */
  async readShards(paths: readonly string[]): Promise<ShardTexts> {
    const { stats, add } = createFileStats(paths.length);
    const bytes = Buffer.alloc(MAX_SIZE_TOGETHER);
    const facts = createFactsReader();
    let length = 0;
    let count = 0;
    // One after the other: with many small files, every wait for one takes longer than its reading.
    for (; count < paths.length && length + MAX_SIZE <= bytes.length; count++) {
      tryTo(() => {
        const fileStats = readSmallFile(paths[count]!, bytes, length);
        const lines = createShardLines();
        parseLines(bytes.toString('utf8', length, length + fileStats.size), lines);
        for (const entry of lines.records) facts.add(entry);
        length += fileStats.size;
        add(count, fileStats);
      });
    }
    return {
      sizes: stats.sizes.slice(0, count),
      modifiedMs: stats.modifiedMs,
      inodes: stats.inodes,
      bytes: new Uint8Array(bytes.subarray(0, length)),
      facts: facts.finish(),
    };
  },
};

export type StoreJobs = typeof storeJobs;

function readSmallFile(path: string, target: Buffer, start: number): Stats {
  const file = openSync(path, 'r');
  try {
    const stats = fstatSync(file);
    if (stats.size > MAX_SIZE) throw new Error('too large');
    if (readSync(file, target, start, stats.size, 0) < stats.size) throw new Error('cut short meanwhile');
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

/** Who asked for a file finds no numbers for it, and learns the reason by reading it alone. */
function tryTo(read: () => void) {
  try {
    read();
  } catch {}
}
