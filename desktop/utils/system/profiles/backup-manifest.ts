import { openZip, type ZipArchive } from '#base/archives/zip-reader.js';
import { parseJson } from '#base/files/parse-json.js';
import { isRecord, recordOf } from '#shared/values/unknown-values.js';
import { safeDisplayString } from './display-text.js';

/** `manifest.json` at the root of a backup, as far as a preview needs it. */
export type BackupManifest = {
  date?: unknown;
  appVersion?: unknown;
  categories: Record<string, { label?: unknown; fileCount?: unknown } | null>;
};

export const MANIFEST_FILE = 'manifest.json';
/** Where the name of the profile stands, or at least that of its owner, whose other profiles have the same. */
const NAMED_IN = ['other/profile.json', 'profile/identity.json'];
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
    const manifest: unknown = parseJson((await archive.read(entry)).toString('utf8'));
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

/** Null where the backup has neither of the files, or no name is in them. */
async function readProfileName(archive: ZipArchive): Promise<string | null> {
  for (const path of NAMED_IN) {
    const name = await readName(archive, path);
    if (name) return name;
  }
  return null;
}

async function readName(archive: ZipArchive, path: string): Promise<string | null> {
  const entry = archive.entries.find(({ name }) => name === path);
  if (!entry || entry.uncompressedSize > MAX_MANIFEST_BYTES) return null;
  try {
    const { name } = recordOf(parseJson((await archive.read(entry)).toString('utf8')));
    return safeDisplayString(name, '') || null;
  } catch {
    // The user can name the profile, too.
    return null;
  }
}
