/*
 * Puts together the card for automatic backups: the last backup with a button to make one now, the
 * switch, the options and the list of files. What it shows comes from the status it is given, and
 * the changes go out through the one function of useAutoBackup. The switch and the options share
 * that function, so one saving mark and one error notice serve both.
 */
import { Card } from '#lib/ui/card.js';
import { Notice } from '#lib/ui/notice.js';
import { Switch } from '#lib/ui/switch.js';
import { formatBackupTime, formatScheduleTime } from '#lib/words/format-times.js';
import type { AutoBackupStatus, DataCategory } from '#shared/exports/data-management.js';
import { BackupList } from './backup-list.js';
import { BackupNow } from './backup-now.js';
import { BackupOptions } from './backup-options.js';
import { useAutoBackup } from './use-auto-backup.js';

/** A day by the calendar may be too early: a backup of the afternoon is not yet old enough at night. */
function describeNext({ nextScheduledAt, intervalDays, lastBackupAt }: AutoBackupStatus): string {
  // The scheduled time alone is enough when there has been no backup yet, as there is no age to
  // wait for.
  const next = `Next: ${formatScheduleTime(nextScheduledAt)}`;
  if (!lastBackupAt) return next;
  // With an interval of 1 this ends in "once the last one is a day old", with 3 in "once the last
  // one is 3 days old".
  return `${next}, once the last one is ${intervalDays === 1 ? 'a day' : `${intervalDays} days`} old`;
}

type AutoBackupPanelProps = { status: AutoBackupStatus; categories: DataCategory[] };

/** First whether all is safe, then how it stays so. */
export function AutoBackupPanel({ status, categories }: AutoBackupPanelProps) {
  // Changes are partial: the switch sends only enabled, and the options only what they alter.
  const { isSaving, error, change } = useAutoBackup();
  // The folder is handed to the list only while backups are off, since BackupOptions already shows
  // it when they are on. The last error of a backup is likewise shown only while they are on.
  return (
    <Card label="Automatic Backups">
      <div className="flex flex-col gap-5">
        <BackupNow
          title={`Last backup: ${formatBackupTime(status.lastBackupAt)}`}
          hint={status.enabled ? describeNext(status) : 'One file with all that you keep here.'}
          isUrgent={!status.lastBackupAt}
        />
        <div className="border-line border-t pt-4">
          <Switch
            label={
              <span className="flex items-baseline gap-3 font-semibold text-base">
                Automatic Backups
                {isSaving && <span className="font-normal text-ink-faint text-sm">Saving…</span>}
              </span>
            }
            hint="Save a copy of your data to a folder on a recurring schedule. Choose how often, what to include, and whether to keep old copies."
            isOn={status.enabled}
            onChange={(enabled) => change({ enabled })}
          />
        </div>
        {status.enabled && status.lastBackupError && (
          <Notice tone="bad">Last error: {status.lastBackupError}</Notice>
        )}
        {error && <Notice tone="bad">{error}</Notice>}
        {status.enabled && <BackupOptions status={status} categories={categories} onChange={change} />}
        <BackupList backups={status.backups} folder={status.enabled ? undefined : status.backupDir} />
      </div>
    </Card>
  );
}
