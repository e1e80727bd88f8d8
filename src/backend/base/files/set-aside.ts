import { renameSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { basename, dirname } from 'node:path';

type SetAsideFile = { path: string; keptPath: string };

const MARK = '.damaged-';

/** Those that nobody has heard of yet: the first files are read before there is anybody to tell. */
const untold: SetAsideFile[] = [];
const left = new Set<string>();
let tell = (file: SetAsideFile): void => void untold.push(file);

/** Keeps a damaged file under a free name beside its place, where its owner can find it, and has the owner told. */
export function setAside(path: string, now = new Date()): void {
  const keptPath = `${path}${MARK}${now.toISOString().replaceAll(/[:.]/g, '-')}`;
  renameSync(path, keptPath);
  tell({ path, keptPath });
}

/** For a damaged file that stays where it is. Its owner is told once. */
export function tellDamaged(path: string): void {
  if (left.has(path)) return;
  left.add(path);
  tell({ path, keptPath: path });
}

/** Whether the file that lies there now, if any, may lack what an earlier one held. */
export async function wasSetAside(path: string): Promise<boolean> {
  const names = await readdir(dirname(path)).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return [];
    throw error;
  });
  return names.some((name) => name.startsWith(basename(path) + MARK));
}

/** Hears of every damaged file from now on, and of the earlier ones that nobody has heard of. */
export function onSetAside(listener: (file: SetAsideFile) => void): void {
  tell = listener;
  for (const file of untold.splice(0)) listener(file);
}
