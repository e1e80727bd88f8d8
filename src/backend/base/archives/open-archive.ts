import { stat } from 'node:fs/promises';
import { Readable } from 'node:stream';
import { toNameForm } from '#shared/texts/same-name.js';
import { leavesFolder } from './entry-name.js';
import type { FileSource, SourceFile } from './file-source.js';
import { openZip, type ZipArchive } from './zip-reader.js';

/** What an archive may unpack to. A few kilobytes can claim to hold terabytes. */
export type ArchiveLimits = {
  maxFiles: number;
  maxTotalBytes: number;
  /** How many times its own size an archive may grow to, once it grows beyond `unsuspiciousBytes`. */
  maxExpansion: number;
  unsuspiciousBytes: number;
};

const MIB = 2 ** 20;

const DEFAULT_LIMITS: ArchiveLimits = {
  maxFiles: 200_000,
  maxTotalBytes: 64 * 1024 * MIB,
  maxExpansion: 200,
  unsuspiciousBytes: 1024 * MIB,
};

/** The files of a ZIP archive. Those whose names lead outside of it are left out. */
export async function openArchive(
  path: string,
  limits: Partial<ArchiveLimits> = {},
): Promise<FileSource & { /** Folders have entries, too. */ entryCount: number }> {
  const { size } = await stat(path);
  const archive = await openZip(path);
  const close = () => void archive.close();
  try {
    const files = listFiles(archive, size, { ...DEFAULT_LIMITS, ...limits });
    return { kind: 'archive', files, entryCount: archive.entries.length, close };
  } catch (error) {
    close();
    throw error;
  }
}

function listFiles(archive: ZipArchive, size: number, limits: ArchiveLimits): SourceFile[] {
  const maxBytes = Math.min(
    limits.maxTotalBytes,
    Math.max(limits.unsuspiciousBytes, size * limits.maxExpansion),
  );
  const files: SourceFile[] = [];
  let totalBytes = 0;
  for (const entry of archive.entries) {
    // Some programs for Windows write its own separator.
    const name = entry.name.replaceAll('\\', '/');
    if (name.endsWith('/') || leavesFolder(name)) continue;
    // Every stream ends with an error when it grows beyond the size that its entry claims.
    totalBytes += entry.uncompressedSize;
    if (totalBytes > maxBytes) throw new Error('The archive unpacks to more than is plausible');
    if (files.length === limits.maxFiles) throw new Error('The archive holds too many files');
    const path = toNameForm(name)
      .split('/')
      .filter((part) => part !== '' && part !== '.')
      .join('/');
    const open = async () => Readable.from(archive.stream(entry), { objectMode: false });
    files.push({ path, size: entry.uncompressedSize, open });
  }
  return files.sort((a, b) => (a.path < b.path ? -1 : 1));
}
