import { execFile } from 'node:child_process';
import { createWriteStream } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { dirname, isAbsolute, join, resolve } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { promisify } from 'node:util';
import { openZip } from '#base/archives/zip-reader.js';
import { rm } from '#base/files/rename-and-remove.js';
import { isWithinRoot } from '#base/paths/canonical-path.js';

const run = promisify(execFile);

/** Unpacks into a new folder. Nothing is written when a name leads out of it. */
export async function unpackArchive(archivePath: string, folder: string): Promise<void> {
  await rm(folder, { recursive: true, force: true });
  await mkdir(folder, { recursive: true });
  if (archivePath.endsWith('.zip')) await unpackZip(archivePath, folder);
  else await unpackTar(archivePath, folder);
}

async function unpackTar(archivePath: string, folder: string): Promise<void> {
  const { stdout } = await run('tar', ['-tzf', archivePath]);
  for (const line of stdout.split('\n')) refuseEscape(line.trim(), folder);
  await run('tar', ['-xzf', archivePath, '-C', folder]);
}

async function unpackZip(archivePath: string, folder: string): Promise<void> {
  const archive = await openZip(archivePath);
  try {
    for (const { name } of archive.entries) refuseEscape(name, folder);
    for (const entry of archive.entries) {
      if (entry.name.endsWith('/')) continue;
      const target = join(folder, entry.name);
      await mkdir(dirname(target), { recursive: true });
      await pipeline(archive.stream(entry), createWriteStream(target));
    }
  } finally {
    await archive.close();
  }
}

function refuseEscape(entry: string, folder: string): void {
  const isOutside =
    isAbsolute(entry) || entry.split(/[/\\]/).includes('..') || !isWithinRoot(folder, resolve(folder, entry));
  if (!isOutside) return;
  throw new Error(`Vision runtime archive contains an entry that escapes the runtime directory: ${entry}`);
}
