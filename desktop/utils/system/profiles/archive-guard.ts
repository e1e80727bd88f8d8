import type { ZipEntry } from '#base/archives/zip-reader.js';

const GIB = 2 ** 30;

export type ArchiveLimits = {
  maxTotalBytes: number;
  /** How many times its own size an archive may grow to, once it grows beyond `unsuspiciousBytes`. */
  maxExpansion: number;
  unsuspiciousBytes: number;
};

/** They admit whatever the application has packed itself: nothing shrinks to less than a 1,032nd. */
export const DEFAULT_LIMITS: ArchiveLimits = {
  maxTotalBytes: 1024 * GIB,
  maxExpansion: 1100,
  unsuspiciousBytes: GIB,
};

/** Judges the entries of one archive by what its directory says, before anything is inflated. */
export function createArchiveGuard(limits: ArchiveLimits, archiveBytes: number) {
  const maxPlausibleBytes = Math.max(limits.unsuspiciousBytes, archiveBytes * limits.maxExpansion);
  let totalBytes = 0;

  const guard = {
    /** Why the last entry was refused. */
    rejection: null as { message: string } | null,
    filter({ uncompressedSize }: ZipEntry): boolean {
      // Counted over all entries, because many of them can share the same few compressed bytes.
      totalBytes += uncompressedSize;
      const isPlausible = totalBytes <= limits.maxTotalBytes && totalBytes <= maxPlausibleBytes;
      guard.rejection = isPlausible ? null : { message: 'Backup expands beyond the size limit' };
      return isPlausible;
    },
  };
  return guard;
}
