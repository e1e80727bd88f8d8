import { isRecord } from '../../../../src/shared/unknown-values.js';
import { openZip } from '../zip/zip-reader.js';

/** `manifest.json` at the root of a backup, as far as a preview needs it. */
export type BackupManifest = {
  date?: unknown;
  appVersion?: unknown;
  categories: Record<string, { label?: unknown; fileCount?: unknown } | null>;
};

export const MANIFEST_FILE = 'manifest.json';
const MAX_MANIFEST_BYTES = 4 * 2 ** 20;

/**
 * Inflates the manifest alone, so a backup of many gigabytes is previewed at once. What all of it takes on the disk is known
 * from the archive's directory.
 */
export async function readBackupManifest(
  archivePath: string,
): Promise<BackupManifest & { unpackedBytes: number }> {
  const archive = await openZip(archivePath, { allowsZip64: true });
  try {
    const entry = archive.entries.find(({ name }) => name === MANIFEST_FILE);
    if (!entry) throw new Error('Not a Kestrelbay backup: manifest.json is missing');
    if (entry.uncompressedSize > MAX_MANIFEST_BYTES) throw new Error('manifest.json is implausibly large');
    const manifest: unknown = JSON.parse((await archive.read(entry)).toString('utf8'));
    if (!isRecord(manifest) || !isRecord(manifest.categories)) {
      throw new Error('Not a Kestrelbay backup: the manifest is malformed');
    }
    const unpackedBytes = archive.entries.reduce((sum, { uncompressedSize }) => sum + uncompressedSize, 0);
    return { ...(manifest as BackupManifest), unpackedBytes };
  } finally {
    await archive.close();
  }
}
