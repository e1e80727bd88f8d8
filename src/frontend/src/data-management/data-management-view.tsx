/*
 * Draws the screen from two answers of the server, the categories and the status of the automatic
 * backups, which load and fail apart from each other. The backup panel needs only the status and
 * makes do with an empty list of categories, while the export panel needs only the categories and
 * makes do without partners. So one half stays usable while the other loads or has failed.
 */
import { ArchiveRestore } from 'lucide-react';
import { useShownAnswer } from '#lib/server/save-shown.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Screen } from '#lib/ui/screen.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { getDesktopBridge } from '#lib/window/desktop-bridge.js';
import type { AutoBackupStatus, DataCategory } from '#shared/exports/data-management.js';
import { AutoBackupPanel } from './auto-backup-panel.js';
import { ExportPanel } from './export-panel.js';
import { restoreBackup } from './restore-backup.js';
import { AUTO_BACKUP_PATH } from './use-auto-backup.js';

/** All folders are read for it, which no single to-do or page is worth. */
const MEASURE_MS = 20_000;

/** Copies of all that the user has here: to save now, and made by themselves. */
export function DataManagementView() {
  // The data is tested before the error further down, so as long as figures are held, an error
  // beside them does not take the export panel away.
  const categories = useAnswer<DataCategory[]>('/api/data/categories', { everyMs: MEASURE_MS });
  // Read under the same path that useAutoBackup hands to saveShown. The two meet by that path, so
  // a change to the schedule can show here before the server has answered.
  const backups = useShownAnswer<AutoBackupStatus>(AUTO_BACKUP_PATH);
  return (
    <Screen
      title="Data Management"
      answers={[backups, categories]}
      actions={
        getDesktopBridge() && (
          <Button onClick={() => restoreBackup()}>
            <ArchiveRestore /> Restore a backup…
          </Button>
        )
      }
      description={
        <>
          Export and automatically back up your data. Your data belongs to you.
          <br />
          To bring a backup back in, use <strong className="text-ink-soft">Import from backup…</strong> on the
          profile screen (File → User Profiles…) — it loads as its own profile.
        </>
      }
    >
      {backups.data && <AutoBackupPanel status={backups.data} categories={categories.data ?? []} />}
      {backups.error && !backups.data && (
        <ErrorState
          title="Your automatic backups could not be listed"
          message={backups.error}
          onRetry={backups.reload}
        />
      )}
      {categories.data ? (
        <ExportPanel categories={categories.data} partners={backups.data?.partners ?? []} />
      ) : categories.error ? (
        <ErrorState
          title="Your data could not be looked through"
          message={categories.error}
          onRetry={categories.reload}
        />
      ) : (
        <LoadingState label="Counting your files…" />
      )}
    </Screen>
  );
}
