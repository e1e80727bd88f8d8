import { HardDriveDownload } from 'lucide-react';
import { useState } from 'react';
import type { BackupNowAnswer } from '../../../shared/data-management.js';
import { formatByteSize } from '../../../shared/format-byte-size.js';
import { Button } from '../lib/ui/button.js';
import { useErrand } from '../lib/use-errand.js';
import { describeRetentionResult } from './describe-retention-result.js';
import { AUTO_BACKUP_PATH } from './use-auto-backup.js';

export function BackupNow() {
  const [failure, setFailure] = useState<string | null>(null);
  const backup = useErrand<BackupNowAnswer>('backup', {
    path: '/api/data/backup-now',
    failure: { otherwise: 'Backup failed' },
    tell: setFailure,
    changes: [AUTO_BACKUP_PATH],
  });
  const isBusy = backup.isRunning;

  return (
    <div className="flex flex-wrap items-center gap-3 border-line border-t pt-4">
      <Button isBusy={isBusy} onClick={() => void backup.start()}>
        {!isBusy && <HardDriveDownload />}
        {isBusy ? 'Backing up…' : 'Back up now'}
      </Button>
      <span
        role="status"
        className={`min-w-0 flex-1 break-words text-sm ${failure ? 'text-bad' : 'text-ink-soft'}`}
      >
        {isBusy
          ? 'You can go on working meanwhile.'
          : (failure ?? (backup.result && describeBackup(backup.result)))}
      </span>
    </div>
  );
}

function describeBackup(backup: BackupNowAnswer): string {
  const saved = `Saved ${backup.fileName} (${formatByteSize(backup.sizeBytes)}).`;
  return saved + describeRetentionResult(backup);
}
