import { HardDriveDownload } from 'lucide-react';
import { useState } from 'react';
import type { BackupNowAnswer } from '../../../shared/data-management.js';
import { formatByteSize } from '../../../shared/format-byte-size.js';
import { sendJson } from '../lib/api.js';
import { Button } from '../lib/ui/button.js';
import { reloadAnswers } from '../lib/use-answer.js';
import { useAttempts } from '../lib/use-attempts.js';
import { describeRetentionResult } from './describe-retention-result.js';
import { AUTO_BACKUP_PATH } from './use-auto-backup.js';

export function BackupNow() {
  const [outcome, setOutcome] = useState('');
  const [failure, setFailure] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setFailure);
  const isBusy = isRunning();

  async function run(): Promise<void> {
    await attempt({ otherwise: 'Backup failed' }, async () => {
      const backup = await sendJson<BackupNowAnswer>('POST', '/api/data/backup-now');
      const saved = `Saved ${backup.fileName} (${formatByteSize(backup.sizeBytes)}).`;
      setOutcome(saved + describeRetentionResult(backup));
    });
    await reloadAnswers(AUTO_BACKUP_PATH);
  }

  return (
    <div className="flex flex-wrap items-center gap-3 border-line border-t pt-4">
      <Button isBusy={isBusy} onClick={run}>
        {!isBusy && <HardDriveDownload />}
        {isBusy ? 'Backing up…' : 'Back up now'}
      </Button>
      <span
        role="status"
        className={`min-w-0 flex-1 break-words text-sm ${failure ? 'text-bad' : 'text-ink-soft'}`}
      >
        {isBusy ? 'You can go on working meanwhile.' : (failure ?? outcome)}
      </span>
    </div>
  );
}
