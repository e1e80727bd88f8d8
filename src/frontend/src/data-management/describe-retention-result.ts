/*
 * Puts into words whether older backups were moved away, were kept for some reason, or need no
 * mention. Each text but the empty one starts with a space, as it is joined to a sentence before
 * it.
 */
import type { BackupNowAnswer } from '#shared/exports/data-management.js';

const REASONS = new Map([
  ['no-recoverable-delete', " Old backups were kept — cleanup needs the Recycle Bin and couldn't reach it."],
  [
    'backup-dir-is-symlink',
    ' Old backups were kept — the backup folder is a shortcut rather than a real folder.',
  ],
  [
    'backup-dir-not-canonical',
    ' Old backups were kept — the backup folder is a shortcut rather than a real folder.',
  ],
]);

/** What became of the older backups, to follow the sentence about the new one. */
export function describeRetentionResult({
  prunedCount,
  retentionSkipped,
}: Pick<BackupNowAnswer, 'prunedCount' | 'retentionSkipped'>): string {
  if (prunedCount > 0) {
    return ` Moved ${prunedCount} older ${prunedCount === 1 ? 'backup' : 'backups'} to the Recycle Bin.`;
  }
  if (!retentionSkipped || retentionSkipped === 'retention-disabled') return '';
  // A reason without an entry still tells the user that nothing was cleaned up.
  return REASONS.get(retentionSkipped) ?? ' Old backups were kept.';
}
