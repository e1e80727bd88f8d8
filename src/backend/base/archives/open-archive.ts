import { stat } from 'node:fs/promises';
import { type Entry, getFileNameLowLevel, openPromise, validateFileName, type ZipFile } from 'yauzl';
import type { FileSource, SourceFile } from './file-source.js';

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
  const archive = await openPromise(path, { autoClose: false, decodeStrings: false });
  try {
    const files = await listFiles(archive, size, { ...DEFAULT_LIMITS, ...limits });
    const { entryCount } = archive;
    return { kind: 'archive', files, entryCount, close: () => archive.close() };
  } catch (error) {
    archive.close();
    throw error;
  }
}

async function listFiles(archive: ZipFile, size: number, limits: ArchiveLimits): Promise<SourceFile[]> {
  const maxBytes = Math.min(
    limits.maxTotalBytes,
    Math.max(limits.unsuspiciousBytes, size * limits.maxExpansion),
  );
  const files: SourceFile[] = [];
  let totalBytes = 0;
  for await (const entry of archive.eachEntry()) {
    const name = readName(entry);
    if (name.endsWith('/') || validateFileName(name) !== null) continue;
    // Every stream ends with an error when it grows beyond the size that its entry claims.
    totalBytes += entry.uncompressedSize;
    if (totalBytes > maxBytes) throw new Error('The archive unpacks to more than is plausible');
    if (files.length === limits.maxFiles) throw new Error('The archive holds too many files');
    const path = name
      .split('/')
      .filter((part) => part !== '' && part !== '.')
      .join('/');
    files.push({ path, size: entry.uncompressedSize, open: () => archive.openReadStreamPromise(entry) });
  }
  return files.sort((a, b) => (a.path < b.path ? -1 : 1));
}

function readName({ generalPurposeBitFlag, fileNameRaw, extraFields }: Entry): string {
  return getFileNameLowLevel(generalPurposeBitFlag, fileNameRaw, extraFields, false);
}
