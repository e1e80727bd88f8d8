/*
 * Lists the backup files with their time, size and name, and offers to restore one or show it in
 * its folder. Those two actions appear only where a desktop bridge is present; elsewhere the list
 * can just be read. It keeps no state and shows the files in the order in which they are given.
 */
import { FolderOpen } from 'lucide-react';
import { Button, IconButton } from '#lib/ui/button.js';
import { SubjectItem, SubjectName } from '#lib/ui/subject.js';
import { getDesktopBridge } from '#lib/window/desktop-bridge.js';
import { formatMoment } from '#lib/words/format-times.js';
import type { BackupFile } from '#shared/exports/data-management.js';
import { formatByteSize } from '#shared/texts/format-byte-size.js';
import { restoreBackup } from './restore-backup.js';

type BackupListProps = {
  backups: BackupFile[];
  /** Where they lie, unless that is told already. */
  folder?: string;
};

export function BackupList({ backups, folder }: BackupListProps) {
  // May be missing, and each row then leaves out both buttons. Revealing a file needs the bridge
  // itself.
  const bridge = getDesktopBridge();
  // No files means no section at all, so neither a heading with zero nor the folder is shown.
  if (backups.length === 0) return null;
  // Used twice, as the visible heading and as the name of the section: one file gives "1 backup in
  // this folder", four give "4 backups in this folder".
  const title = `${backups.length} ${backups.length === 1 ? 'backup' : 'backups'} in this folder`;
  return (
    <section aria-label={title}>
      <h3 className="mb-2 font-medium text-ink-soft text-sm">
        {title}
        {folder && <span className="block break-all font-normal text-ink-faint text-xs">{folder}</span>}
      </h3>
      <ul className="max-h-72 divide-y divide-line overflow-y-auto rounded-md border border-line">
        {backups.map((backup) => (
          <SubjectItem key={backup.path} className="flex items-center gap-3 px-3 py-2">
            <span className="min-w-0 flex-1">
              <SubjectName className="block text-sm">{formatMoment(backup.mtime)}</SubjectName>
              <span title={backup.name} className="block truncate text-ink-faint text-xs">
                {formatByteSize(backup.sizeBytes)} · {backup.name}
              </span>
            </span>
            {bridge && (
              <>
                <Button size="small" look="quiet" onClick={() => restoreBackup(backup)}>
                  Restore…
                </Button>
                <IconButton
                  label="Show in folder"
                  size="small"
                  onClick={() => bridge.revealPath(backup.path)}
                >
                  <FolderOpen />
                </IconButton>
              </>
            )}
          </SubjectItem>
        ))}
      </ul>
    </section>
  );
}
