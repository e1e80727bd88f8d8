import type { ZipEntry } from '../zip/zip-reader.js';

const MIB = 2 ** 20;

export type ArchiveLimits = {
  /** The largest single file; it is held in memory while it is written. */
  maxEntryBytes: number;
  maxTotalBytes: number;
  /** How many times its own size an archive may grow to, once it grows beyond `unsuspiciousBytes`. */
  maxExpansion: number;
  unsuspiciousBytes: number;
};

export const DEFAULT_LIMITS: ArchiveLimits = {
  maxEntryBytes: 2048 * MIB,
  maxTotalBytes: 64 * 1024 * MIB,
  maxExpansion: 200,
  unsuspiciousBytes: 1024 * MIB,
};

/** Judges the entries of one archive by what its directory says, before anything is inflated. */
export function createArchiveGuard(limits: ArchiveLimits, archiveBytes: number) {
  const maxPlausibleBytes = Math.max(limits.unsuspiciousBytes, archiveBytes * limits.maxExpansion);
  let totalBytes = 0;

  const guard = {
    /** Why the last entry was refused. */
    rejection: null as { message: string } | null,
    filter(entry: ZipEntry): boolean {
      const message = findReason(entry);
      guard.rejection = message === null ? null : { message };
      return message === null;
    },
  };

  function findReason({ name, uncompressedSize }: ZipEntry): string | null {
    if (uncompressedSize > limits.maxEntryBytes) return `Archive entry is too large: ${name}`;
    // Counted over all entries, because many of them can share the same few compressed bytes.
    totalBytes += uncompressedSize;
    const isPlausible = totalBytes <= limits.maxTotalBytes && totalBytes <= maxPlausibleBytes;
    return isPlausible ? null : 'Backup expands beyond the size limit';
  }

  return guard;
}
