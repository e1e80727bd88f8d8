import { randomBytes } from 'node:crypto';
import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { Writable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { writeZip, type ZipSource } from '#base/archives/zip-writer.js';
import { fillFile } from '#base/files/fill-file.js';
import { makeFolder } from '#base/files/make-folder.js';
import { rename, rm } from '#base/files/rename-and-remove.js';
import { flushFolder } from '#base/files/write-atomic.js';
import { localDay } from '#shared/values/local-day.js';
import { type BackupManifest, countFiles } from './backup-entries.js';
import { validateBackupArchive } from './validate-backup.js';

export type WrittenBackup = { fileName: string; filePath: string; fileCount: number; sizeBytes: number };

type BackupOptions = {
  destDir: string;
  /** Those that the archive must tell of. */
  categories: string[];
  /** Counts the files on the way. */
  manifest: BackupManifest;
  entries: AsyncIterable<ZipSource>;
  signal?: AbortSignal;
};

/**
 * Writes a backup into a folder and reads it back. A file with a backup's name is always complete and sound: until then
 * it is hidden, and after a failure it is gone.
 */
export async function writeBackup(options: BackupOptions): Promise<WrittenBackup> {
  const { destDir, categories, manifest, entries, signal } = options;
  // Other accounts of the machine have no business in a person's memories.
  await makeFolder(destDir, { mode: 0o700 });
  const fileName = `kestrelbay-backup-${formatBackupStamp(new Date(manifest.date))}-${createId()}.zip`;
  const filePath = join(destDir, fileName);
  const partialPath = join(destDir, `.${fileName}.${createId()}.partial`);
  try {
    const write = (partial: Writable) => pipeline(writeZip(entries), partial, { signal });
    await fillFile(partialPath, write, { flags: 'wx', mode: 0o600, flush: true });
    const fileCount = countFiles(manifest);
    await validateBackupArchive(partialPath, { categories, fileCount, signal });
    const { size: sizeBytes } = await stat(partialPath);
    await rename(partialPath, filePath);
    await flushFolder(destDir);
    return { fileName, filePath, fileCount, sizeBytes };
  } catch (error) {
    // What went wrong first is what the user has to hear.
    await rm(partialPath, { force: true }).catch(() => {});
    throw signal?.aborted ? signal.reason : error;
  }
}

/** In local time, as in "2025-01-31_030000-042". */
function formatBackupStamp(start: Date): string {
  const time = [start.getHours(), start.getMinutes(), start.getSeconds()]
    .map((part) => pad(part, 2))
    .join('');
  return `${localDay(start.getTime())}_${time}-${pad(start.getMilliseconds(), 3)}`;
}

function pad(value: number, length: number): string {
  return String(value).padStart(length, '0');
}

function createId(): string {
  return randomBytes(16).toString('hex');
}
