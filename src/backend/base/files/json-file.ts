import { readFileSync } from 'node:fs';
import { readFile, stat } from 'node:fs/promises';
import { resolve } from 'node:path';
import { createJsonContent, type JsonContent, type JsonFileOptions } from './json-content.js';
import { readAtRest } from './read-at-rest.js';
import { rm } from './rename-and-remove.js';
import { rescueJson, rescueJsonSync } from './rescue-json.js';
import { listSetAside } from './set-aside.js';
import { fileQueue } from './work-queue.js';
import { writeFileAtomic } from './write-atomic.js';

type CompletedFileOptions<T> = JsonFileOptions<T> & {
  /** Adds to what is left of a damaged file what other files tell of the rest. */
  complete?: (left: T) => T | Promise<T>;
};

/**
 * A JSON file with one writer at a time, who replaces it as a whole. Of a damaged one, whatever can still be read takes its
 * place at once, entry by entry; the file itself is kept beside it, and its owner told. Any read error other than
 * "missing" fails the change.
 */
export function createJsonFile<T>({ complete, ...options }: CompletedFileOptions<T>) {
  const { path, mode } = options;
  const content = createJsonContent(options);
  const inTurn = <Result>(task: () => Promise<Result>) => fileQueue.run(resolve(path), task);

  async function inspect(): Promise<JsonContent<T>> {
    const text = await readIfPresent(path);
    const whole = content.readWhole(text);
    if (whole) return whole;
    const rest = content.readRest(await rescueJson(text!, content.listNames()));
    return complete ? { value: await complete(rest.value), state: 'rescued' } : rest;
  }

  const inspectAtRest = () => readAtRest(path, inspect, isDamaged);

  async function read(): Promise<T> {
    const found = await inspect();
    if (!isDamaged(found)) return found.value;
    return inTurn(async () => content.tryToMend(await inspectAtRest()));
  }

  /**
   * For small files whose readers cannot wait. What it finds damaged is mended a moment later. Throws when the file is there
   * but cannot be read, which says nothing about its content.
   */
  function readNow(): T {
    const text = readIfPresentNow(path);
    const whole = content.readWhole(text);
    if (whole) return whole.value;
    // Where that fails, the next reader tries again.
    void read().catch(() => {});
    return content.readRest(rescueJsonSync(text!, content.listNames())).value;
  }

  /**
   * `change` gets a value of its own, which it may alter; what it answers is written. Where null stands for a file that
   * does not exist, it writes nothing.
   */
  function update(change: (value: T) => T | Promise<T>): Promise<T> {
    return inTurn(async () => {
      const stored = await inspectAtRest();
      const refusal = content.findRefusal(stored);
      // Whoever changes a document is to find that there is none; all others need not begin.
      if (refusal && stored.value !== null) throw refusal;
      const changed = await change(stored.value);
      if (changed === null) return changed;
      if (refusal) throw refusal;
      content.mend(stored);
      await writeFileAtomic(path, content.toText(changed), { mode });
      return changed;
    });
  }

  /** Lets `work` alter the value, writes it, and answers what `work` answers. When that throws, nothing is written. */
  async function edit<Result>(work: (value: T) => Result | Promise<Result>): Promise<Result> {
    let result!: Result;
    await update(async (value) => {
      result = await work(value);
      return value;
    });
    return result;
  }

  /** Whether there was one. Damaged ones that were kept go as well: they would outlive what the user deletes. */
  function remove(): Promise<boolean> {
    return inTurn(async () => {
      await Promise.all((await listSetAside(path)).map(removeFile));
      return removeFile(path);
    });
  }

  return {
    path,
    read,
    readNow,
    update,
    edit,
    remove,
    /** Tells a file that is missing or damaged from an empty one, and changes nothing. See also `wasSetAside`. */
    inspect,
  };
}

const isDamaged = ({ state }: JsonContent<unknown>) => state === 'rescued' || state === 'lost';

/** The text of a file, or null when there is none. */
export async function readIfPresent(path: string): Promise<string | null> {
  try {
    return await readFile(path, 'utf8');
  } catch (error) {
    if (isMissing(error)) return null;
    throw error;
  }
}

function readIfPresentNow(path: string): string | null {
  try {
    return readFileSync(path, 'utf8');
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
