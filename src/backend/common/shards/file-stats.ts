import { type Stats, statSync } from 'node:fs';

/** What the attributes of many files say, by which a change shows; no numbers for a file that cannot be read. */
export type FileStats = Record<'sizes' | 'modifiedMs' | 'inodes', Float64Array<ArrayBuffer>>;

export function createFileStats(count: number) {
  const createNumbers = () => new Float64Array(count).fill(Number.NaN);
  const stats: FileStats = { sizes: createNumbers(), modifiedMs: createNumbers(), inodes: createNumbers() };

  function add(number: number, { size, mtimeMs, ino }: Stats) {
    stats.sizes[number] = size;
    stats.modifiedMs[number] = mtimeMs;
    stats.inodes[number] = ino;
  }

  return { stats, add };
}

/** Whether a file is as it was when its attributes were noted. Fails for one that is gone. */
export function isAsNoted(path: string, number: number, { sizes, modifiedMs, inodes }: FileStats): boolean {
  const stats = statSync(path);
  return stats.size === sizes[number] && stats.mtimeMs === modifiedMs[number] && stats.ino === inodes[number];
}
