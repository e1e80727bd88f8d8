import type { Stats } from 'node:fs';

/** Another text once the file has changed, or another one lies in its place; empty where there is none. */
export function toFileVersion(stats: Pick<Stats, 'mtimeMs' | 'size' | 'ino'> | undefined): string {
  return stats ? `${stats.mtimeMs} ${stats.size} ${stats.ino}` : '';
}
