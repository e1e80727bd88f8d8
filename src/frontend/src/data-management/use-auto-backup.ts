import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { explainFailure } from '#lib/server/explain-failure.js';
import { saveShown } from '#lib/server/save-shown.js';
import type { AutoBackupConfig, AutoBackupStatus } from '#shared/exports/data-management.js';

export const AUTO_BACKUP_PATH = '/api/data/auto-backup';

/** Changes the schedule. Each change shows at once, as the next one is made on it, and a slow disk may delay the answer. */
export function useAutoBackup() {
  const [savingCount, setSavingCount] = useState(0);
  const [error, setError] = useState<string | null>(null);

  async function change(changes: Partial<AutoBackupConfig>): Promise<void> {
    setSavingCount((count) => count + 1);
    try {
      const save = () => sendJson('POST', AUTO_BACKUP_PATH, changes);
      await saveShown<AutoBackupStatus>(AUTO_BACKUP_PATH, changes, save);
      setError(null);
    } catch (failure) {
      setError(explainFailure(failure, 'This was not saved'));
    } finally {
      setSavingCount((count) => count - 1);
    }
  }

  return { isSaving: savingCount > 0, error, change };
}
