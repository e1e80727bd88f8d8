import { HardDriveDownload } from 'lucide-react';
import { useState } from 'react';
import type { BackupNowAnswer } from '../../../shared/data-management.js';
import { formatByteSize } from '../../../shared/format-byte-size.js';
import { errorMessage } from '../../../shared/unknown-values.js';
import { sendJson } from '../lib/api.js';
import { Button } from '../lib/ui/button.js';
import { reloadAnswers } from '../lib/use-answer.js';
import { describeRetentionResult } from './describe-retention-result.js';
import { AUTO_BACKUP_PATH } from './use-auto-backup.js';

export function BackupNow() {
  const [isRunning, setIsRunning] = useState(false);
  const [result, setResult] = useState<{ text: string; isFailure?: boolean } | null>(null);

  async function run(): Promise<void> {
    setIsRunning(true);
    setResult(null);
    try {
      const backup = await sendJson<BackupNowAnswer>('POST', '/api/data/backup-now');
      const saved = `Saved ${backup.fileName} (${formatByteSize(backup.sizeBytes)}).`;
      setResult({ text: saved + describeRetentionResult(backup) });
    } catch (error) {
      setResult({ text: errorMessage(error) || 'Backup failed', isFailure: true });
    }
    setIsRunning(false);
    await reloadAnswers(AUTO_BACKUP_PATH);
  }

  return (
    <div className="flex flex-wrap items-center gap-3 border-line border-t pt-4">
      <Button isBusy={isRunning} onClick={run}>
        {!isRunning && <HardDriveDownload />}
        {isRunning ? 'Backing up…' : 'Back up now'}
      </Button>
      <span
        role="status"
        className={`min-w-0 flex-1 break-words text-sm ${result?.isFailure ? 'text-bad' : 'text-ink-soft'}`}
      >
        {isRunning ? 'You can go on working meanwhile.' : result?.text}
      </span>
    </div>
  );
}
