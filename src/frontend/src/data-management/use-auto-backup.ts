import { useRef, useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { explainFailure } from '#lib/server/explain-failure.js';
import { setAnswer } from '#lib/server/use-answer.js';
import type { AutoBackupConfig, AutoBackupStatus } from '#shared/exports/data-management.js';

export const AUTO_BACKUP_PATH = '/api/data/auto-backup';

/** Changes the schedule, one change after another: each answer tells of all that was changed before. */
export function useAutoBackup() {
  const [savingCount, setSavingCount] = useState(0);
  const [error, setError] = useState<string | null>(null);
  const last = useRef(Promise.resolve());

  function change(changes: Partial<AutoBackupConfig>): void {
    setSavingCount((count) => count + 1);
    last.current = last.current.then(async () => {
      try {
        const status = await sendJson<AutoBackupStatus>('POST', AUTO_BACKUP_PATH, changes);
        setAnswer<AutoBackupStatus>(AUTO_BACKUP_PATH, () => status);
        setError(null);
      } catch (failure) {
        setError(explainFailure(failure, 'This was not saved'));
      } finally {
        setSavingCount((count) => count - 1);
      }
    });
  }

  return { isSaving: savingCount > 0, error, change };
}
