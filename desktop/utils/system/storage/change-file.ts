import { mkdir, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { rm } from '#base/files/rename-and-remove.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { type PathProof, revalidateWithinRoot } from '#base/paths/path-policy.js';
import { requireSafe } from '../http/refusal.js';
import { removeThumbnail } from '../images/image-thumbnails.js';
import { keepReplacedFile, openFileVersions } from './file-versions.js';

let tellOfChange = () => {};

/** Hears of each file that is written or deleted from now on, whoever does it. */
export function onStorageChange(listener: () => void): void {
  tellOfChange = listener;
}

/**
 * Creates or replaces a file whose path `resolveStoragePath` has proven. Answers where it was written. `base` is the text,
 * or its hash, on which the new one was written: where the file holds another one by now, it stays as it is.
 */
export function writeStorageFile(
  proof: PathProof,
  content: string | Uint8Array,
  base?: string,
): Promise<string> {
  return changeStorage(proof, async () => {
    await mkdir(dirname(pathNow(proof)), { recursive: true });
    // The folders just created are no proof: one of them may have been replaced by a link meanwhile.
    const path = pathNow(proof);
    // A script stays executable, although the file is replaced as a whole.
    const mode = await stat(path).then(
      (stats) => stats.mode & 0o777,
      () => undefined,
    );
    if (typeof content === 'string') await keepReplacedFile(path, content, base);
    await writeFileAtomic(path, content, { mode });
    return path;
  });
}

export function deleteStorageFile(proof: PathProof): Promise<void> {
  return changeStorage(proof, async () => {
    const path = pathNow(proof);
    await rm(path);
    // They would outlive what the user deletes.
    await openFileVersions(path)?.remove();
    await removeThumbnail(path);
  });
}

/** Runs in the file's queue, and has windows look at their files again. */
export async function changeStorage<Result>(
  { path }: PathProof,
  change: () => Promise<Result>,
): Promise<Result> {
  const result = await fileQueue.run(path, change);
  tellOfChange();
  return result;
}

/** The path, proven again at this moment: a link may have come into the way. */
export function pathNow(proof: PathProof): string {
  return requireSafe(revalidateWithinRoot(proof)).path;
}
