import { randomBytes } from 'node:crypto';
import { closeSync, existsSync, fsyncSync, openSync, realpathSync, writeSync } from 'node:fs';
import { open, realpath } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { makeFolder } from './make-folder.js';
import { rename, renameSync, rm, rmSync } from './rename-and-remove.js';

export type WriteOptions = {
  /** File mode of the new content, for example 0o600 for secrets; also replaces the mode of an older file. */
  mode?: number;
};

/**
 * Replaces a file as a whole: a reader sees the old content or the new one, and a failure leaves the old one.
 * A link is followed, so that it keeps pointing to the file that its owner chose.
 */
export async function writeFileAtomic(
  path: string,
  content: string | Uint8Array,
  { mode = 0o666 }: WriteOptions = {},
): Promise<void> {
  const target = await realpath(path).catch(() => path);
  const temporary = temporaryName(target);
  await makeFolder(dirname(target));
  try {
    const file = await open(temporary, 'wx', mode);
    try {
      await file.writeFile(content);
      // Without this a power cut after the rename can leave an empty file under the final name.
      await file.sync();
    } finally {
      await file.close();
    }
    await rename(temporary, target);
  } catch (error) {
    // Where that fails, too, the next start removes it.
    await rm(temporary, { force: true }).catch(() => {});
    throw tellOf(target, error, temporary);
  }
  await flushFolder(dirname(target));
}

/** In lines of their own, for people who open the file. */
export function writeJson(path: string, value: unknown): Promise<void> {
  return writeFileAtomic(path, JSON.stringify(value, null, 2));
}

/** After a rename: else a power cut may bring back the file that was replaced, though the new one is confirmed. */
export async function flushFolder(path: string): Promise<void> {
  try {
    const folder = await open(path);
    try {
      await folder.sync();
    } finally {
      await folder.close();
    }
  } catch {
    // Not every system lets folders be flushed, and the file itself is complete.
  }
}

/** The same for code that must finish before it returns, such as the settings store. */
export function writeFileAtomicSync(
  path: string,
  content: string | Uint8Array,
  { mode = 0o666 }: WriteOptions = {},
): void {
  const target = existsSync(path) ? realpathSync(path) : path;
  const temporary = temporaryName(target);
  try {
    const file = openSync(temporary, 'wx', mode);
    try {
      const bytes = typeof content === 'string' ? Buffer.from(content) : content;
      for (let offset = 0; offset < bytes.length; ) {
        offset += writeSync(file, bytes, offset);
      }
      fsyncSync(file);
    } finally {
      closeSync(file);
    }
    renameSync(temporary, target);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw tellOf(target, error, temporary);
  }
  flushFolderSync(dirname(target));
}

/** The user knows the file, and not what it is called until it is complete. */
function tellOf(target: string, error: unknown, temporary: string): unknown {
  const failure = error as NodeJS.ErrnoException;
  if (failure.path === temporary) failure.path = target;
  return failure;
}

function flushFolderSync(path: string): void {
  try {
    const folder = openSync(path, 'r');
    try {
      fsyncSync(folder);
    } finally {
      closeSync(folder);
    }
  } catch {
    // See `flushFolder`.
  }
}

/**
 * A name beside the file for its next content. What a crash leaves under it, the next start removes, so it must be like
 * no name that anybody else gives. It does not hold the file's own name, which may be as long as names can be.
 */
export function temporaryName(path: string): string {
  return join(dirname(path), `.kestrelbay-${randomBytes(6).toString('hex')}.tmp`);
}
