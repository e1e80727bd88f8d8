import { closeSync, fstatSync, openSync, readSync, type Stats, statSync } from 'node:fs';
import { listStoreShards } from '../shard-files.js';
import { createWordPart } from '../words/word-part.js';

/** What each file's attributes say; no numbers for a file that cannot be read. */
export type FileStats = Record<'sizes' | 'modifiedMs' | 'inodes', Float64Array<ArrayBuffer>>;

/** Large files are read in pieces by those who need them. */
const MAX_SIZE = 1024 * 1024;

/** What takes long with a hundred thousand files or memories. Workers do it, so that requests are answered meanwhile. */
export const storeJobs = {
  indexTexts: async (texts: readonly string[]) => createWordPart(texts),
  listShards: ([basePath]: readonly string[]) => listStoreShards(basePath!),

  async lookAtFiles(paths: readonly string[]): Promise<FileStats> {
    const { stats, add } = createFileStats(paths.length);
    for (const [number, path] of paths.entries()) tryTo(() => add(number, statSync(path)));
    return stats;
  },

  /** The contents lie one behind the other. */
  async readFiles(paths: readonly string[]): Promise<FileStats & { bytes: Uint8Array<ArrayBuffer> }> {
    const { stats, add } = createFileStats(paths.length);
    const contents: Buffer[] = [];
    // One after the other: with many small files, every wait for one takes longer than its reading.
    for (const [number, path] of paths.entries()) {
      tryTo(() => {
        const file = openSync(path, 'r');
        try {
          const fileStats = fstatSync(file);
          if (fileStats.size > MAX_SIZE) return;
          const content = Buffer.allocUnsafe(fileStats.size);
          if (readSync(file, content) < content.length) return;
          contents.push(content);
          add(number, fileStats);
        } finally {
          closeSync(file);
        }
      });
    }
    return { ...stats, bytes: new Uint8Array(Buffer.concat(contents)) };
  },
};

export type StoreJobs = typeof storeJobs;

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
