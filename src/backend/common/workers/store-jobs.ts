import { closeSync, fstatSync, openSync, readSync, type Stats, statSync } from 'node:fs';
import type { StoredEntry } from '../memory-entry.js';
import { listStoreShards } from '../shard-files.js';
import { createShardLines, parseLines } from '../shard-reader.js';
import { findFacts, type RecordFacts } from '../words/text-part.js';
import { createWordPart } from '../words/word-part.js';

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
const MAX_SIZE_TOGETHER = 8 * 1024 * 1024;

/** What takes long with a hundred thousand files or memories. Workers do it, so that requests are answered meanwhile. */
export const storeJobs = {
  listShards: ([basePath]: readonly string[]) => listStoreShards(basePath!),
  readWords: async (texts: readonly string[]) => createWordPart(texts),

  async lookAtFiles(paths: readonly string[]): Promise<FileStats> {
    const { stats, add } = createFileStats(paths.length);
    for (const [number, path] of paths.entries()) tryTo(() => add(number, statSync(path)));
    return stats;
  },

  /** As many as make a good batch; the others have to be asked for again. */
  async readShards(paths: readonly string[]): Promise<ShardTexts> {
    const { stats, add } = createFileStats(paths.length);
    const contents: Buffer[] = [];
    const records: StoredEntry[] = [];
    let length = 0;
    let count = 0;
    // One after the other: with many small files, every wait for one takes longer than its reading.
    for (const path of paths) {
      if (length > MAX_SIZE_TOGETHER) break;
      const number = count++;
      tryTo(() => {
        const { content, fileStats } = readSmallFile(path);
        const lines = createShardLines();
        parseLines(content.toString(), lines);
        for (const entry of lines.records) records.push(entry);
        contents.push(content);
        length += content.length;
        add(number, fileStats);
      });
    }
    return {
      sizes: stats.sizes.slice(0, count),
      modifiedMs: stats.modifiedMs,
      inodes: stats.inodes,
      bytes: new Uint8Array(Buffer.concat(contents)),
      facts: findFacts(records),
    };
  },
};

export type StoreJobs = typeof storeJobs;

function readSmallFile(path: string): { content: Buffer; fileStats: Stats } {
  const file = openSync(path, 'r');
  try {
    const fileStats = fstatSync(file);
    if (fileStats.size > MAX_SIZE) throw new Error('too large');
    const content = Buffer.allocUnsafe(fileStats.size);
    if (readSync(file, content) < content.length) throw new Error('cut short meanwhile');
    return { content, fileStats };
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
