import { readFile, rm, stat } from 'node:fs/promises';
import { basename, resolve } from 'node:path';
import { setAside, tellDamaged } from './set-aside.js';
import { fileQueue } from './work-queue.js';
import { type WriteOptions, writeFileAtomic } from './write-atomic.js';

type JsonFileOptions<T> = WriteOptions & {
  path: string;
  /** Turns what the file holds into a typed value; throws when it is not usable. */
  parse: (value: unknown) => T;
  /** The value of a file that does not exist yet. */
  empty: () => T;
  /** For what nobody could write again: a damaged file stays in its place, to be mended, and every change fails. */
  mustBeWhole?: boolean;
  /** What can be had again of a damaged file, in place of nothing. */
  rescue?: (text: string) => Promise<T>;
};

/**
 * A JSON file with one writer at a time. A damaged file reads as empty and is set aside at once; any read error other
 * than "missing" fails the change.
 */
export function createJsonFile<T>({ path, parse, empty, mustBeWhole, rescue, mode }: JsonFileOptions<T>) {
  async function readState(): Promise<{ value: T; isDamaged: boolean }> {
    const text = await readIfPresent(path);
    if (text === null) return { value: empty(), isDamaged: false };
    try {
      return { value: parse(JSON.parse(text)), isDamaged: false };
    } catch {
      return { value: rescue ? await rescue(text) : empty(), isDamaged: true };
    }
  }

  async function read(): Promise<T> {
    const { value, isDamaged } = await readState();
    if (isDamaged && mustBeWhole) tellDamaged(path);
    if (!isDamaged || mustBeWhole) return value;
    // Somebody may be replacing it just now.
    return fileQueue.run(resolve(path), async () => {
      const state = await readState();
      if (state.isDamaged && trySetAside(path) && rescue) await write(state.value);
      return state.value;
    });
  }

  /** `change` gets a value of its own, which it may alter; what it returns is written. */
  function update(change: (value: T) => T | Promise<T>): Promise<T> {
    return fileQueue.run(resolve(path), async () => {
      const { value, isDamaged } = await readState();
      if (isDamaged && !mustBeWhole) setAside(path);
      const changed = await change(value);
      if (isDamaged && mustBeWhole) throw new Error(`${basename(path)} is damaged and was left as it is`);
      await write(changed);
      return changed;
    });
  }

  async function write(value: T): Promise<void> {
    await writeFileAtomic(path, `${JSON.stringify(value, null, 2)}\n`, { mode });
  }

  /** Tells a file that only reads as empty from one that is. */
  async function isDamaged(): Promise<boolean> {
    return (await readState()).isDamaged;
  }

  return { path, read, update, isDamaged };
}

function trySetAside(path: string): boolean {
  try {
    setAside(path);
    return true;
  } catch {
    // Where it cannot be renamed nothing can replace it either.
    return false;
  }
}

/** The text of a file, or null when there is none. */
export async function readIfPresent(path: string): Promise<string | null> {
  try {
    return await readFile(path, 'utf8');
  } catch (error) {
    if (isMissing(error)) return null;
    throw error;
  }
}

/** Unlike `existsSync`, it rejects where nobody can tell. */
export async function exists(path: string): Promise<boolean> {
  try {
    await stat(path);
    return true;
  } catch (error) {
    if (isMissing(error)) return false;
    throw error;
  }
}

/** Whether there was one. */
export async function removeFile(path: string): Promise<boolean> {
  try {
    await rm(path);
    return true;
  } catch (error) {
    if (isMissing(error)) return false;
    throw error;
  }
}

export function isMissing(error: unknown): boolean {
  return (error as NodeJS.ErrnoException | null)?.code === 'ENOENT';
}
