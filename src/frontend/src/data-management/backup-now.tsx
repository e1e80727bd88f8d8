/*
 * Offers a button that makes a backup at once, with a line below the heading that tells how it
 * went. The errand does the request and holds the running state and the result, while a failure is
 * kept here as text.
 */
import { HardDriveDownload } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { BackupNowAnswer } from '#shared/exports/data-management.js';
import { formatByteSize } from '#shared/texts/format-byte-size.js';
import { describeRetentionResult } from './describe-retention-result.js';
import { AUTO_BACKUP_PATH } from './use-auto-backup.js';

type BackupNowProps = { title: string; hint: string; isUrgent: boolean };

export function BackupNow({ title, hint, isUrgent }: BackupNowProps) {
  const [failure, setFailure] = useState<string | null>(null);
  // The path under changes is that of the automatic backup status, which a new backup makes out of
  // date.
  const backup = useErrand<BackupNowAnswer>('backup', {
    path: '/api/data/backup-now',
    failure: { otherwise: 'Backup failed' },
    tell: setFailure,
    changes: [AUTO_BACKUP_PATH],
  });
  const isBusy = backup.isRunning;

  // The status line has an order: the running note first, then a failure, then the last result. A
  // failure thus hides an earlier success.
  return (
    <div className="flex flex-wrap items-center justify-between gap-4">
      <div className="min-w-60 flex-1">
        <h2 className="font-semibold text-lg">{title}</h2>
        <p className="text-ink-faint text-sm">{hint}</p>
        <p role="status" className={`break-words text-sm ${failure ? 'text-bad' : 'text-ink-soft'}`}>
          {isBusy
            ? 'You can go on working meanwhile.'
            : (failure ?? (backup.result && describeBackup(backup.result)))}
        </p>
      </div>
      <Button look={isUrgent ? 'primary' : 'secondary'} isBusy={isBusy} onClick={() => void backup.start()}>
        {!isBusy && <HardDriveDownload />}
        {isBusy ? 'Backing up…' : 'Back up now'}
      </Button>
    </div>
  );
}

function describeBackup(backup: BackupNowAnswer): string {
  // Nothing is put between this sentence and the next, so a space has to come from
  // describeRetentionResult.
  const saved = `Saved ${backup.fileName} (${formatByteSize(backup.sizeBytes)}).`;
  return saved + describeRetentionResult(backup);
}
