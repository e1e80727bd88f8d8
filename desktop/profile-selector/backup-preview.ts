/*
 * Gathers what a page can show of a backup archive before it is imported. The manifest is read
 * first, because it gives the unpacked size that is then checked against the room at
 * `profilesRoot`; the size of the archive itself is taken last. A failure at any of these steps
 * rejects the whole preview.
 */
import { stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { requireRoom } from '#base/files/require-room.js';
import { textOf } from '#shared/values/unknown-values.js';
import { readBackupManifest } from '../utils/system/profiles/backup-manifest.js';

type BackupPreview = {
  archivePath: string;
  fileName: string;
  /** Whose data it holds. */
  profileName?: string;
  sizeBytes: number;
  /** A small archive may fill the disk. */
  unpackedBytes: number;
  manifest: {
    date: string | null;
    appVersion: string | null;
    categories: { id: string; label: string; fileCount: number | null }[];
  };
};

/** What a backup holds, read from its manifest alone. Rejects when `profilesRoot` has no room for it. */
export async function previewBackup(archivePath: string, profilesRoot: string): Promise<BackupPreview> {
  const { date, appVersion, categories, unpackedBytes, profileName } = await readBackupManifest(archivePath);
  await requireRoom(profilesRoot, unpackedBytes, 'this backup');
  const { size } = await stat(archivePath);
  // Values from the manifest count as unknown: a category without a label text goes by its id, and
  // a count that is no number becomes null.
  return {
    archivePath,
    fileName: basename(archivePath),
    ...(profileName && { profileName }),
    sizeBytes: size,
    unpackedBytes,
    manifest: {
      date: textOf(date) || null,
      appVersion: textOf(appVersion) || null,
      categories: Object.entries(categories).map(([id, category]) => ({
        id,
        label: textOf(category?.label) || id,
        fileCount: typeof category?.fileCount === 'number' ? category.fileCount : null,
      })),
    },
  };
}
