import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { join, parse } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { toPortableName } from '#base/archives/extract-archive.js';
import { exists } from '#base/files/json-file.js';
import { fileQueue } from '#base/files/work-queue.js';

/** Where uploads are kept beside the memories. */
function getUploadPath(memoryPath: string, uploadName: string): string {
  const name = toPortableName(uploadName.split(/[/\\]/).at(-1)!);
  if (!name) throw new Error('The file has no name');
  return join(memoryPath, 'external', 'onenote', name);
}

/** Has an upload kept where it replaces no other one: sections of several notebooks are often called "Notes". */
export async function keepUpload<T>(
  memoryPath: string,
  { originalname, path }: { originalname: string; path: string },
  keep: (target: string) => Promise<T>,
): Promise<T> {
  const plainPath = getUploadPath(memoryPath, originalname);
  // One at a time, or two of one name would both find the place free.
  return fileQueue.run(plainPath, async () => keep(await findFreePath(plainPath, path)));
}

/** The same file gets its own place again. */
async function findFreePath(plainPath: string, uploadPath: string): Promise<string> {
  if (!(await exists(plainPath))) return plainPath;
  const hash = await hashFile(uploadPath);
  if ((await hashFile(plainPath)) === hash) return plainPath;
  const { dir, name, ext } = parse(plainPath);
  return join(dir, `${name}-${hash.slice(0, 8)}${ext}`);
}

/** In parts, since a notebook may be larger than the memory. */
async function hashFile(path: string): Promise<string> {
  const hash = createHash('sha256');
  await pipeline(createReadStream(path), hash);
  return hash.digest('hex');
}

export function getNotebookFolder(memoryPath: string, notebookName: string): string {
  return join(memoryPath, 'external', 'onenote', toPortableName(notebookName));
}

export function getMarkdownFolder(memoryPath: string, notebookName: string): string {
  return join(memoryPath, 'external', 'onenote_md', toPortableName(notebookName));
}

/** From the name of its archive. A name of dots alone would be a folder that exists already. */
export function getNotebookName(archiveName: string): string {
  const name = archiveName
    .replace(/\.zip$/i, '')
    .replaceAll(/[/\\]/g, '_')
    .replaceAll('..', '_')
    .trim();
  return /^\.*$/.test(name) ? 'OneNote' : name;
}
