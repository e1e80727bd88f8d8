import { join } from 'node:path';
import { toPortableName } from '../../../src/backend/base/archives/extract-archive.js';

/** Where uploads are kept beside the memories. */
export function getUploadPath(memoryPath: string, uploadName: string): string {
  const name = toPortableName(uploadName.split(/[/\\]/).at(-1)!);
  if (!name) throw new Error('The file has no name');
  return join(memoryPath, 'external', 'onenote', name);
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
