import type { AutoBackupStatus, DataCategory } from '../../../shared/data-management.js';
import { formatBackupTime, formatScheduleTime } from '../lib/format-times.js';
import { Card } from '../lib/ui/card.js';
import { Notice } from '../lib/ui/notice.js';
import { Switch } from '../lib/ui/switch.js';
import { BackupList } from './backup-list.js';
import { BackupNow } from './backup-now.js';
import { BackupOptions } from './backup-options.js';
import { useAutoBackup } from './use-auto-backup.js';

type AutoBackupPanelProps = { status: AutoBackupStatus; categories: DataCategory[] };

export function AutoBackupPanel({ status, categories }: AutoBackupPanelProps) {
  const { isSaving, error, change } = useAutoBackup();
  return (
    <Card label="Automatic Backups">
      <div className="flex flex-col gap-5">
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
        <p className="flex flex-wrap gap-x-6 text-sm">
          <span>Last backup: {formatBackupTime(status.lastBackupAt)}</span>
          {status.enabled && <span>Next: {formatScheduleTime(status.nextScheduledAt)}</span>}
        </p>
        {status.enabled && status.lastBackupError && (
          <Notice tone="bad">Last error: {status.lastBackupError}</Notice>
        )}
        {error && <Notice tone="bad">{error}</Notice>}
        {status.enabled && <BackupOptions status={status} categories={categories} onChange={change} />}
        <BackupNow />
        <BackupList backups={status.backups} />
      </div>
    </Card>
  );
}
