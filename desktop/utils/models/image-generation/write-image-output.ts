import { mkdir, writeFile } from 'node:fs/promises';
import { noteFileChange } from '#base/files/file-changes.js';
import { rm } from '#base/files/rename-and-remove.js';
import {
  type PathFailure,
  type PathResult,
  resolveWithinRoot,
  revalidateWithinRoot,
  validatePathSegment,
} from '#base/paths/path-policy.js';
import { ensureFolder } from '../../system/storage/ensure-folder.js';
import { GENERATED_IMAGES } from '../../system/storage/storage-paths.js';

type ImageOutput = { workspace: PathResult; fileName: string; bytes: Uint8Array };

/**
 * Stores an image in the workspace. Other programs may change its folders at any moment, so every step proves again where it
 * writes. Rejects with the code `EEXIST` rather than replace another image.
 */
export async function writeImageOutput({ workspace, fileName, bytes }: ImageOutput) {
  const name = proven(validatePathSegment(fileName)).value;
  const root = proven(revalidateWithinRoot(workspace)).path;
  await mkdir(root, { recursive: true });
  const outputDir = proven(await ensureFolder(() => resolveWithinRoot(root, GENERATED_IMAGES))).path;
  const file = resolveWithinRoot(root, `${GENERATED_IMAGES}/${name}`);
  proven(revalidateWithinRoot(workspace));
  const fullPath = proven(revalidateWithinRoot(proven(file))).path;
  await writeFile(fullPath, bytes, { flag: 'wx' }).catch(async (error) => {
    // Half an image is none.
    if (error.code !== 'EEXIST') await rm(fullPath, { force: true });
    throw error;
  });
  noteFileChange(fullPath);
  return { outputDir, fullPath };
}

function proven<Success extends { ok: true }>(result: Success | PathFailure): Success {
  if (result.ok) return result;
  throw new Error(`${result.error.code}: ${result.error.message}`);
}
