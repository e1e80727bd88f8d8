/*
 * Replaces a folder with the contents of a ZIP or a gzipped tar archive. Either way the names of
 * all entries are checked before the first file is unpacked, so a refused archive leaves no folder
 * behind.
 */
import { execFile } from 'node:child_process';
import { mkdir } from 'node:fs/promises';
import { promisify } from 'node:util';
import { leavesFolder } from '#base/archives/entry-name.js';
import { extractArchive } from '#base/archives/extract-archive.js';
import { openZip } from '#base/archives/zip-reader.js';
import { rm } from '#base/files/rename-and-remove.js';

const run = promisify(execFile);

/** Unpacks into a new folder. Nothing is written when a name leads out of it. */
export async function unpackArchive(archivePath: string, folder: string): Promise<void> {
  // Clears what an earlier attempt may have left; the plain mkdir for tar would fail on an
  // existing folder.
  await rm(folder, { recursive: true, force: true });
  if (archivePath.endsWith('.zip')) await unpackZip(archivePath, folder);
  else await unpackTar(archivePath, folder);
}

async function unpackTar(archivePath: string, folder: string): Promise<void> {
  // Only lists the names, one per line, without unpacking.
  const { stdout } = await run('tar', ['-tzf', archivePath]);
  for (const line of stdout.split('\n')) refuseEscape(line.trim());
  await mkdir(folder);
  await run('tar', ['-xzf', archivePath, '-C', folder]);
}

async function unpackZip(archivePath: string, folder: string): Promise<void> {
  const archive = await openZip(archivePath);
  // The names stay available after closing, and extractArchive is given the path rather than this
  // handle.
  await archive.close();
  for (const { name } of archive.entries) refuseEscape(name);
  await extractArchive(archivePath, folder);
}

function refuseEscape(entry: string): void {
  if (!leavesFolder(entry)) return;
  throw new Error(`Vision runtime archive contains an entry that escapes the runtime directory: ${entry}`);
}
