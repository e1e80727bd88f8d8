import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { join, parse } from 'node:path';
import { toPortableName } from '#base/archives/extract-archive.js';
import { isMissing } from '#base/files/json-file.js';

/** Where uploads are kept beside the memories. */
export function getUploadPath(memoryPath: string, uploadName: string): string {
  const name = toPortableName(uploadName.split(/[/\\]/).at(-1)!);
  if (!name) throw new Error('The file has no name');
  return join(memoryPath, 'external', 'onenote', name);
}

/** The same for a file that must replace no other one: sections of several notebooks are often called "Notes". */
export async function findUploadPath(
  memoryPath: string,
  { originalname, path }: { originalname: string; path: string },
): Promise<string> {
  const plainPath = getUploadPath(memoryPath, originalname);
  const kept = await readFile(plainPath).catch((error: unknown) => {
    if (isMissing(error)) return null;
    throw error;
  });
  const bytes = kept && (await readFile(path));
  if (!bytes || kept.equals(bytes)) return plainPath;
  const { dir, name, ext } = parse(plainPath);
  return join(dir, `${name}-${createHash('sha256').update(bytes).digest('hex').slice(0, 8)}${ext}`);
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
