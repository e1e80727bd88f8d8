import { openProfiles } from '#lib/window/open-profiles.js';
import { formatMoment } from '#lib/words/format-times.js';
import type { BackupFile } from '#shared/exports/data-management.js';

/** Backups are brought back on the profile screen, which looks into them first. Without one, it is chosen there. */
export function restoreBackup(backup?: BackupFile): void {
  const next = backup
    ? `You see there what the backup of ${formatMoment(backup.mtime)} holds, and press Import.`
    : 'Choose “Import from backup…” there.';
  void openProfiles(
    `${next} The backup becomes a profile of its own, and this one stays as it is.`,
    backup?.path,
  );
}
