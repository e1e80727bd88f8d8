import { readdir } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { renameSync, rmSync } from './rename-and-remove.js';
import { temporaryName, type WriteOptions, writeFileAtomicSync } from './write-atomic.js';

type DamagedFile = {
  path: string;
  /** Where it lies now. */
  keptPath: string;
  /** What could still be read of it has taken its place. */
  isRescued: boolean;
};

const MARK = '.damaged-';

/** Those that nobody has heard of yet: the first files are read before there is anybody to tell. */
const untold: DamagedFile[] = [];
const left = new Set<string>();
let tell = (file: DamagedFile): void => void untold.push(file);

/** Keeps a damaged file under a free name beside its place, where its owner can find it, and has the owner told. */
export function setAside(path: string, { isRescued = false } = {}): void {
  const keptPath = `${path}${MARK}${new Date().toISOString().replaceAll(/[:.]/g, '-')}`;
  renameSync(path, keptPath);
  tell({ path, keptPath, isRescued });
}

/**
 * The same, with what could be read of it in its place. That lies on the disk first: when the disk is full, all stays as it
 * is. It happens once in years, so that others may wait for the disk.
 */
export function replaceDamaged(path: string, rescued: string, options: WriteOptions): void {
  const draft = temporaryName(path);
  try {
    writeFileAtomicSync(draft, rescued, options);
    setAside(path, { isRescued: true });
    renameSync(draft, path);
  } finally {
    rmSync(draft, { force: true });
  }
}

/** For a damaged file that stays where it is. Its owner is told once. */
export function tellDamaged(path: string): void {
  if (left.has(path)) return;
  left.add(path);
  tell({ path, keptPath: path, isRescued: false });
}

/** Whether the file that lies there now, if any, may lack what an earlier one held. */
export async function wasSetAside(path: string): Promise<boolean> {
  return (await listSetAside(path)).length > 0;
}

/** The damaged files that once had this place. */
export async function listSetAside(path: string): Promise<string[]> {
  const names = await readdir(dirname(path)).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return [];
    throw error;
  });
  return names
    .filter((name) => name.startsWith(basename(path) + MARK))
    .map((name) => join(dirname(path), name));
}

/** Hears of every damaged file from now on, and of the earlier ones that nobody has heard of. */
export function onSetAside(listener: (file: DamagedFile) => void): void {
  tell = listener;
  for (const file of untold.splice(0)) listener(file);
}
