import * as files from 'node:fs';
import { dirname } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { noteFileChange } from './file-changes.js';

/** More than a virus scanner takes for most files. */
const PATIENCE_MS = 2000;
const PAUSE_MS = 20;

/** How Windows says that somebody has the file open, be it this application itself. */
const HELD = new Set(['EPERM', 'EACCES', 'EBUSY']);

type FileFailure = NodeJS.ErrnoException & {
  dest?: string;
  /** Read by `explainDiskFailure`. */
  heldPath?: string;
};

type Wait = { patienceMs?: number };

/** Like Node's own, and waits for those who have the file open. A folder waits for all that lies in it. */
export async function rename(from: string, to: string, wait?: Wait): Promise<void> {
  await whenFree(() => files.promises.rename(from, to), wait);
  noteFileChange(from);
  noteFileChange(to);
}

/** Renames if `isWanted` says so at that moment, with nothing between its answer and the new name. */
export function renameIf(from: string, to: string, isWanted: () => boolean): Promise<boolean> {
  return whenFree(() => {
    const isRenamed = isWanted();
    if (isRenamed) files.renameSync(from, to);
    if (isRenamed) noteFileChange(to);
    return isRenamed;
  });
}

/** Like Node's own, and waits for those who have something of it open, or still write into that folder. */
export async function rm(path: string, options?: files.RmOptions): Promise<void> {
  await whenFree(() => files.promises.rm(path, options));
  noteFileChange(path);
}

/** The same as `renameIf`. */
export function rmIf(path: string, isWanted: () => boolean): Promise<boolean> {
  return whenFree(() => {
    const isRemoved = isWanted();
    if (isRemoved) files.rmSync(path);
    if (isRemoved) noteFileChange(path);
    return isRemoved;
  });
}

/** Everybody waits with it, so it is for small files that this application reads in one step. */
export function renameSync(from: string, to: string): void {
  whenFreeSync(() => files.renameSync(from, to));
  noteFileChange(from);
  noteFileChange(to);
}

export function rmSync(path: string, options?: files.RmOptions): void {
  whenFreeSync(() => files.rmSync(path, options));
  noteFileChange(path);
}

async function whenFree<Result>(
  change: () => Result | Promise<Result>,
  { patienceMs = PATIENCE_MS }: Wait = {},
): Promise<Result> {
  const endMs = performance.now() + patienceMs;
  for (;;) {
    try {
      return await change();
    } catch (error) {
      if (!isWorthAWait(error as FileFailure, endMs)) throw error;
    }
    await pause(PAUSE_MS);
  }
}

function whenFreeSync(change: () => void): void {
  const endMs = performance.now() + PATIENCE_MS;
  for (;;) {
    try {
      change();
      return;
    } catch (error) {
      if (!isWorthAWait(error as FileFailure, endMs)) throw error;
    }
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE_MS);
  }
}

function isWorthAWait(failure: FileFailure, endMs: number): boolean {
  const { code = '', syscall, path, dest } = failure;
  // To a folder that is removed, somebody may just have added a file. One in the place of another stays there.
  const isHeld = HELD.has(code) || (code === 'ENOTEMPTY' && syscall !== 'rename');
  // Where a folder takes no changes at all, nobody needs to wait.
  if (!isHeld || ![path, dest].every((each) => !each || takesChanges(dirname(each)))) return false;
  if (performance.now() < endMs) return true;
  failure.heldPath = dest ?? path;
  return false;
}

function takesChanges(folder: string): boolean {
  try {
    files.accessSync(folder, files.constants.W_OK);
    return true;
  } catch {
    return false;
  }
}
