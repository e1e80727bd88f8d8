import { readFile, stat } from 'node:fs/promises';
import { dirname, join, relative } from 'node:path';
import { exists, isMissing } from '#base/files/json-file.js';
import { makeFolder } from '#base/files/make-folder.js';
import { rename, rm } from '#base/files/rename-and-remove.js';
import { canonicalPath, isWithinRoot } from '#base/paths/canonical-path.js';
import { getActiveDataRoot } from '#base/paths/data-root.js';
import { decodeText } from '#base/text/decode-text.js';
import type { TextVersion } from '#shared/texts/text-versions.js';
import { findLoss } from '../texts/replace-text.js';
import { openTextVersions } from '../texts/text-versions.js';

/** Nobody types more, and what programs write can be made again. */
const MAX_BYTES = 5 * 1024 * 1024;

/** What a text file was before it was replaced; null for a file outside the profile. They lie outside of the projects, where programs would take them for files of theirs. */
export function openFileVersions(path: string) {
  const folder = findVersions(path);
  return folder === null ? null : openTextVersions(folder);
}

function findVersions(path: string): string | null {
  const dataRoot = getActiveDataRoot('');
  const root = dataRoot && canonicalPath(dataRoot);
  return root && isWithinRoot(root, path) ? join(root, 'file-versions', relative(root, path)) : null;
}

/** Of a file or a folder that has moved: where they stay behind, they are neither found nor deleted with it. */
export async function moveFileVersions(from: string, to: string): Promise<void> {
  const [former, next] = [findVersions(from), findVersions(to)];
  if (!former || !next || !(await exists(former))) return;
  await rm(next, { force: true, recursive: true });
  await makeFolder(dirname(next));
  await rename(former, next);
}

/** The newest first. */
export async function listFileVersions(path: string): Promise<TextVersion[]> {
  return (await openFileVersions(path)?.list((await readStoredText(path)) ?? '')) ?? [];
}

/**
 * To be called in the file's queue, before it gets another text. Throws a `TextChangedError` where that was written on
 * another one than the file holds.
 */
export async function keepReplacedFile(path: string, next: string, base?: string): Promise<void> {
  const stored = await readStoredText(path);
  const loss = stored !== null && findLoss({ stored, next, base });
  if (loss) await openFileVersions(path)?.keep(stored, loss);
}

/** Whether a file holds something that nothing would bring back. */
export async function isLostWhenReplaced(path: string): Promise<boolean> {
  const size = await stat(path).then(
    (stats) => stats.size,
    () => 0,
  );
  return size > 0 && (!openFileVersions(path) || (await readStoredText(path)) === null);
}

/** Null also for what is no text. */
async function readStoredText(path: string): Promise<string | null> {
  try {
    return (await stat(path)).size > MAX_BYTES ? null : decodeText(await readFile(path));
  } catch (error) {
    if (isMissing(error)) return null;
    throw error;
  }
}
