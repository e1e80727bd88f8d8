/*
 * Lets the user set the schedule, contents, cleanup and folder of the automatic backups. It holds
 * no copy of the settings: each control shows a value from the status and reports only its own
 * change through onChange. The new value is therefore seen once the caller passes a status that
 * contains it. Two small functions turn the time of day into hour and minute and ask the desktop
 * for a folder.
 */
import type { ReactNode } from 'react';
import { Button } from '#lib/ui/button.js';
import { TextField } from '#lib/ui/field.js';
import { MultiChoice } from '#lib/ui/multi-choice.js';
import { NumberField } from '#lib/ui/number-field.js';
import { Switch } from '#lib/ui/switch.js';
import { getDesktopBridge } from '#lib/window/desktop-bridge.js';
import type { AutoBackupConfig, AutoBackupStatus, DataCategory } from '#shared/exports/data-management.js';
import { isRestorable } from './is-restorable.js';

type BackupOptionsProps = {
  status: AutoBackupStatus;
  categories: DataCategory[];
  /**
   * Takes just the fields that changed, so controls do not overwrite one another's settings with
   * older values from the status.
   */
  onChange: (changes: Partial<AutoBackupConfig>) => void;
};

/** When backups are made, of what, and which are kept. */
export function BackupOptions({ status, categories, onChange }: BackupOptionsProps) {
  // Without a bridge no folder can be picked, and the "Change…" button is not drawn.
  const bridge = getDesktopBridge();
  // A time field needs two digits on each side, so 7 and 5 become "07:05". Without the padding it
  // would not accept the value.
  const twoDigits = (value: number) => String(value).padStart(2, '0');

  async function chooseFolder(): Promise<void> {
    const customDir = await bridge?.selectDirectory('Choose a folder for automatic backups');
    // Nothing is sent when no folder comes back. This matters because an empty customDir is what
    // the "Default" button sends.
    if (customDir) onChange({ customDir });
  }

  function changeTime(time: string): void {
    // "07:30" gives 7 and 30. A cleared field gives an empty string, which yields NaN for the hour
    // and leaves the minute at its default of NaN.
    const [hour = Number.NaN, minute = Number.NaN] = time.split(':').map((part) => Number.parseInt(part, 10));
    // The sum is NaN as soon as one part is, so a single check covers both. An emptied time field
    // thus leaves the stored time alone, while midnight, 0 and 0, still gets through.
    if (!Number.isNaN(hour + minute)) onChange({ hour, minute });
  }

  // The warning about the categories only informs: the choice has already been sent by then. The
  // count of backups to keep is shown only while cleanup is on, and "Default" only while a folder
  // of the user's own is set.
  return (
    <div className="flex flex-col gap-4">
      <Option label="Back up every">
        <NumberField
          isLive
          isLabelHidden
          label="Back up every"
          className="w-20"
          range={{ min: 1, max: 365 }}
          value={status.intervalDays}
          onCommit={(intervalDays) => onChange({ intervalDays })}
        />
        {status.intervalDays === 1 ? 'day' : 'days'}
      </Option>
      <Option label="Time of day">
        <TextField
          type="time"
          label="Time of day"
          isLabelHidden
          className="w-32"
          value={`${twoDigits(status.hour)}:${twoDigits(status.minute)}`}
          onChange={({ target }) => changeTime(target.value)}
        />
      </Option>
      <Option label="Include in each backup">
        <MultiChoice
          label="Include in each backup"
          isLabelHidden
          options={categories.map(({ id, label, description }) => ({ value: id, label, title: description }))}
          values={status.categories}
          onChange={(chosen) => onChange({ categories: chosen })}
        />
        {!isRestorable(status.categories) && (
          <span className="text-bad">Settings alone cannot be brought back in. Add something to them.</span>
        )}
      </Option>
      <Switch
        label="Delete old backups automatically"
        hint={status.retentionEnabled ? undefined : "Every backup is kept — they'll accumulate over time."}
        isOn={status.retentionEnabled}
        onChange={(retentionEnabled) => onChange({ retentionEnabled })}
      />
      {status.retentionEnabled && (
        <>
          <Option label="Keep most recent">
            <NumberField
              isLive
              isLabelHidden
              label="Keep most recent"
              className="w-20"
              range={{ min: 1, max: 60 }}
              value={status.retentionCount}
              onCommit={(retentionCount) => onChange({ retentionCount })}
            />
            backups
          </Option>
          <BackupCleanupNotice />
        </>
      )}
      <Option label="Save to">
        <span title={status.backupDir} className="min-w-0 flex-1 truncate font-mono text-xs">
          {status.backupDir}
        </span>
        {bridge && (
          <Button size="small" onClick={chooseFolder}>
            Change…
          </Button>
        )}
        {status.customDir && (
          <Button size="small" look="quiet" onClick={() => onChange({ customDir: '' })}>
            Default
          </Button>
        )}
      </Option>
    </div>
  );
}

/**
 * Lays out one row, with the label in a fixed column. That label is hidden from screen readers
 * because the number, time and choice fields carry the same words as their own hidden label and
 * would otherwise be announced twice.
 */
function Option({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="grid grid-cols-[10rem_minmax(0,1fr)] items-center gap-3 text-sm">
      <span aria-hidden className="text-ink-soft">
        {label}
      </span>
      <div className="flex min-w-0 flex-wrap items-center gap-2">{children}</div>
    </div>
  );
}

/**
 * Shown only while old backups are deleted. It is fixed text that decides nothing itself, so it
 * has to be kept in step with what the cleanup really does.
 */
function BackupCleanupNotice() {
  return (
    <p role="status" className="text-ink-faint text-sm">
      Only backups this app created are ever removed, and they go to the Recycle Bin so you can get them back.
      Your own files in the backup folder are never touched, and backups made before you turned this on are
      always kept.
    </p>
  );
}
