import { readFile } from 'node:fs/promises';
import { basename, resolve } from 'node:path';
import { setAside } from './set-aside.js';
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
};

/**
 * A JSON file with one writer at a time. A damaged file reads as empty and is set aside at once; any read error other
 * than "missing" fails the change.
 */
export function createJsonFile<T>({ path, parse, empty, mustBeWhole, mode }: JsonFileOptions<T>) {
  async function readState(): Promise<{ value: T; isDamaged: boolean }> {
    const text = await readIfPresent(path);
    if (text === null) return { value: empty(), isDamaged: false };
    try {
      return { value: parse(JSON.parse(text)), isDamaged: false };
    } catch {
      return { value: empty(), isDamaged: true };
    }
  }

  async function read(): Promise<T> {
    const { value, isDamaged } = await readState();
    if (!isDamaged || mustBeWhole) return value;
    // Somebody may be replacing it just now.
    return fileQueue.run(resolve(path), async () => {
      const state = await readState();
      if (state.isDamaged) trySetAside(path);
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
      await writeFileAtomic(path, `${JSON.stringify(changed, null, 2)}\n`, { mode });
      return changed;
    });
  }

  /** Tells a file that only reads as empty from one that is. */
  async function isDamaged(): Promise<boolean> {
    return (await readState()).isDamaged;
  }

  return { path, read, update, isDamaged };
}

function trySetAside(path: string): void {
  try {
    setAside(path);
  } catch {
    // Where it cannot be renamed nothing can replace it either.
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

export function isMissing(error: unknown): boolean {
  return (error as NodeJS.ErrnoException | null)?.code === 'ENOENT';
}
