import { mkdir, rm, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { fileQueue } from '../../../../src/backend/base/files/work-queue.js';
import { writeFileAtomic } from '../../../../src/backend/base/files/write-atomic.js';
import { type PathProof, revalidateWithinRoot } from '../../../../src/backend/base/paths/path-policy.js';
import { requireSafe } from '../http/refusal.js';

/** Creates or replaces a file whose path `resolveStoragePath` has proven. Answers where it was written. */
export function writeStorageFile(proof: PathProof, content: string | Uint8Array): Promise<string> {
  return fileQueue.run(proof.path, async () => {
    await mkdir(dirname(pathNow(proof)), { recursive: true });
    // The folders just created are no proof: one of them may have been replaced by a link meanwhile.
    const path = pathNow(proof);
    // A script stays executable, although the file is replaced as a whole.
    const mode = await stat(path).then(
      (stats) => stats.mode & 0o777,
      () => undefined,
    );
    await writeFileAtomic(path, content, { mode });
    return path;
  });
}

export function deleteStorageFile(proof: PathProof): Promise<void> {
  return fileQueue.run(proof.path, () => rm(pathNow(proof)));
}

/** The path, proven again at this moment: a link may have come into the way. */
export function pathNow(proof: PathProof): string {
  return requireSafe(revalidateWithinRoot(proof)).path;
}
