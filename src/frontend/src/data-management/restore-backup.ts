import { openProfiles } from '#lib/window/open-profiles.js';

/** Backups are brought back on the profile screen, which looks into them first. `fileName` is the one to choose there. */
export function restoreBackup(fileName?: string): void {
  const choice = fileName ? `, and then the file “${fileName}”` : '';
  void openProfiles(
    `Choose “Import from backup…” there${choice}. The backup becomes a profile of its own, and this one stays as it is.`,
  );
}
