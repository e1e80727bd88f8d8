import { createReadStream } from 'node:fs';
import { open, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import { toNameForm } from '#shared/texts/same-name.js';
import { noteFileChange } from '../files/file-changes.js';
import { fillFile } from '../files/fill-file.js';
import { readFolder } from '../files/read-folder.js';
import { type ArchiveLimits, openArchive } from './open-archive.js';

/** What the user chose to bring in: the files of a folder or of a ZIP archive, or a single one. */
export type FileSource = {
  kind: 'folder' | 'archive' | 'file';
  /** Sorted by path. */
  files: SourceFile[];
  /** Must be called in the end. */
  close(): void;
};

export type SourceFile = {
  /** Relative to the source, with "/" between folders and in the form of `toNameForm`; it never leads outside. */
  path: string;
  size: number;
  /** Its place on the disk; an archive's files have none. */
  location?: string;
  open(): Promise<Readable>;
};

const MAX_FILES = 200_000;

export async function openFileSource(path: string, limits?: Partial<ArchiveLimits>): Promise<FileSource> {
  const stats = await stat(path);
  if (stats.isDirectory()) return { kind: 'folder', files: await listFolder(path), close: () => {} };
  if (await isZip(path)) return openArchive(path, limits);
  return { kind: 'file', files: [toSourceFile(basename(path), path, stats.size)], close: () => {} };
}

function toSourceFile(path: string, location: string, size: number): SourceFile {
  return { path: toNameForm(path), size, location, open: async () => createReadStream(location) };
}

/** The whole file; refuses one that is larger than the caller wants to hold. */
export async function readSourceFile(file: SourceFile, maxBytes: number): Promise<Buffer> {
  if (file.size > maxBytes) throw new Error(`${file.path} is too large`);
  return buffer(await file.open());
}

export async function copySourceFile(file: SourceFile, target: string): Promise<void> {
  const content = await file.open();
  await fillFile(target, (copy) => pipeline(content, copy));
  noteFileChange(target);
}

/** Links are not followed, since they may lead anywhere. */
async function listFolder(root: string): Promise<SourceFile[]> {
  const files: SourceFile[] = [];
  await list('');
  return files.sort((a, b) => (a.path < b.path ? -1 : 1));

  async function list(folder: string): Promise<void> {
    // A folder that nobody may read must not hide the others.
    const entries = await readFolder(join(root, folder)).catch((error) => {
      if (folder === '') throw error;
      return [];
    });
    for (const entry of entries) {
      const path = folder + entry.name;
      if (entry.isDirectory()) await list(`${path}/`);
      else if (entry.isFile()) await add(path);
    }
  }

  async function add(path: string): Promise<void> {
    if (files.length === MAX_FILES)
      throw new Error('This folder holds too many files. Choose the folder of the export itself.');
    const location = join(root, path);
    files.push(toSourceFile(path, location, (await stat(location)).size));
  }
}

/** By its first bytes: uploads have names of their own. */
async function isZip(path: string): Promise<boolean> {
  const file = await open(path);
  try {
    const { buffer: start, bytesRead } = await file.read(Buffer.alloc(4), 0, 4, 0);
    return bytesRead === 4 && ['PK\x03\x04', 'PK\x05\x06'].includes(start.toString('latin1'));
  } finally {
    await file.close();
  }
}
