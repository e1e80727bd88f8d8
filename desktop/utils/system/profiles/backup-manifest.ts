import { openZip, type ZipArchive } from '#base/archives/zip-reader.js';
import { isRecord, recordOf, textOf } from '#shared/values/unknown-values.js';

/** `manifest.json` at the root of a backup, as far as a preview needs it. */
export type BackupManifest = {
  date?: unknown;
  appVersion?: unknown;
  categories: Record<string, { label?: unknown; fileCount?: unknown } | null>;
};

export const MANIFEST_FILE = 'manifest.json';
const IDENTITY_FILE = 'profile/identity.json';
const MAX_MANIFEST_BYTES = 4 * 2 ** 20;

/**
 * Inflates the manifest alone, so a backup of many gigabytes is previewed at once. What all of it takes on the disk is known
 * from the archive's directory.
 */
export async function readBackupManifest(
  archivePath: string,
): Promise<BackupManifest & { unpackedBytes: number; profileName: string | null }> {
  const archive = await openZip(archivePath);
  try {
    const entry = archive.entries.find(({ name }) => name === MANIFEST_FILE);
    if (!entry) throw new Error('Not a Kestrelbay backup: manifest.json is missing');
    if (entry.uncompressedSize > MAX_MANIFEST_BYTES) throw new Error('manifest.json is implausibly large');
    const manifest: unknown = JSON.parse((await archive.read(entry)).toString('utf8'));
    if (!isRecord(manifest) || !isRecord(manifest.categories)) {
      throw new Error('Not a Kestrelbay backup: the manifest is malformed');
    }
    const unpackedBytes = archive.entries.reduce((sum, { uncompressedSize }) => sum + uncompressedSize, 0);
    const profileName = await readProfileName(archive);
    return { ...(manifest as BackupManifest), unpackedBytes, profileName };
  } finally {
    await archive.close();
  }
}

/** Null where the backup leaves the profile out, or its owner has told no name. */
async function readProfileName(archive: ZipArchive): Promise<string | null> {
  const entry = archive.entries.find(({ name }) => name === IDENTITY_FILE);
  if (!entry || entry.uncompressedSize > MAX_MANIFEST_BYTES) return null;
  try {
    return textOf(recordOf(JSON.parse((await archive.read(entry)).toString('utf8'))).name).trim() || null;
  } catch {
    // The user can name the profile, too.
    return null;
  }
}
