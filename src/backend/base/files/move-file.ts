import { copyFile } from 'node:fs/promises';
import { rename, rm } from './rename-and-remove.js';
import { temporaryName } from './write-atomic.js';

/** Also from one disk to another. Replaces a file that is there. */
export async function moveFile(from: string, to: string): Promise<void> {
  try {
    await rename(from, to);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EXDEV') throw error;
    await copyWhole(from, to);
    await rm(from);
  }
}

/** Under its name only when it is whole: a copy cut short would be read in place of the original. */
export async function copyWhole(from: string, to: string): Promise<void> {
  const copy = temporaryName(to);
  try {
    await copyFile(from, copy);
    await rename(copy, to);
  } finally {
    await rm(copy, { force: true });
  }
}
