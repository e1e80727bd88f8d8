/*
 * Reads the automatic backup settings out of a stored record that may hold anything, and writes
 * changes back into it. The same record carries the configuration at its top level and, under
 * `profiles`, what is known of each profile's last runs. Both writers therefore spread the stored
 * record before their own part, or a changed hour would wipe the run notes and the reverse.
 * Reading and changing go through the same limits and the same category filter.
 */
import { join } from 'node:path';
import type { AutoBackupConfig } from '#shared/exports/data-management.js';
import { isRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { Settings } from '../../../settings/settings.js';
import type { BackupRuns } from '../../../settings/settings-values.js';
import { ALL_CATEGORY_IDS, findCategory } from './backup-categories.js';

/**
 * A request that names a field from here is handled without further code, but `readNumbers` has to
 * list the field as well.
 */
const NUMBERS = {
  intervalDays: { min: 1, max: 365, fallback: 7 },
  hour: { min: 0, max: 23, fallback: 3 },
  minute: { min: 0, max: 59, fallback: 0 },
  retentionCount: { min: 1, max: 60, fallback: 5 },
};

/** Beside the profiles: a backup must never be swept into the next one. */
export function getDefaultBackupDir(dataRoot: string): string {
  return join(dataRoot, 'Auto Backups');
}

/** In it, each profile has a folder of its own. */
export function getBackupsDir(settings: Pick<Settings, 'getSettings'>, dataRoot: string): string {
  // An empty `customDir` means the default folder, hence `||` and not `??`.
  return readBackupConfig(settings).customDir || getDefaultBackupDir(dataRoot);
}

export function readBackupConfig(settings: Pick<Settings, 'getSettings'>): AutoBackupConfig {
  return parseBackupConfig(settings.getSettings().autoBackup);
}

/** Whatever is missing or makes no sense gets its default. */
export function parseBackupConfig(value: unknown): AutoBackupConfig {
  const stored = recordOf(value);
  // Unknown ids are dropped first, so a list of nothing but unknown ids also ends up as all
  // categories.
  const categories = knownCategories(stored.categories);
  return {
    enabled: stored.enabled === true,
    ...readNumbers(stored),
    retentionEnabled: stored.retentionEnabled !== false,
    categories: categories.length > 0 ? categories : ALL_CATEGORY_IDS,
    customDir: textOf(stored.customDir).trim(),
  };
}

/** Takes what a request may change and leaves all else as it is stored. */
export async function changeBackupConfig(
  settings: Pick<Settings, 'changeSettings'>,
  request: unknown,
): Promise<void> {
  const asked = recordOf(request);
  const changes: Partial<AutoBackupConfig> = {};
  for (const field of ['enabled', 'retentionEnabled'] as const) {
    if (typeof asked[field] === 'boolean') changes[field] = asked[field];
  }
  // This holds a fallback for each number the request left out, so only fields that were asked for
  // are copied below. With `{ hour: 30 }`, `hour` becomes 23, and the 7 for `intervalDays` is
  // ignored.
  const numbers = readNumbers(asked);
  for (const field of Object.keys(NUMBERS) as (keyof typeof NUMBERS)[]) {
    if (asked[field] !== undefined) changes[field] = numbers[field];
  }
  if (typeof asked.customDir === 'string') changes.customDir = asked.customDir.trim();
  if (Array.isArray(asked.categories)) changes.categories = knownCategories(asked.categories);
  await settings.changeSettings(({ autoBackup }) => ({
    autoBackup: { ...recordOf(autoBackup), ...changes },
  }));
}

/** What is known of a profile's last backups. */
export function readBackupRuns(settings: Pick<Settings, 'getSettings'>, profileId: string): BackupRuns {
  const { autoBackup } = settings.getSettings();
  const stored = recordOf(autoBackup);
  const profiles = recordOf(stored.profiles);
  // A profile without notes of its own gets those at the top level of the record. `Object.hasOwn`
  // keeps an id such as "constructor" from finding an inherited member.
  const runs = Object.hasOwn(profiles, profileId) ? profiles[profileId] : stored;
  const read = (field: keyof BackupRuns) => textOf(recordOf(runs)[field]) || null;
  return {
    lastBackupAt: read('lastBackupAt'),
    lastBackupStartedAt: read('lastBackupStartedAt'),
    lastBackupError: read('lastBackupError'),
    waitingSince: read('waitingSince'),
  };
}

export async function noteBackupRun(
  settings: Pick<Settings, 'changeSettings'>,
  profileId: string,
  changes: BackupRuns,
): Promise<void> {
  await settings.changeSettings((stored) => {
    const { autoBackup } = stored;
    // Merging keeps what `changes` does not name: a failure that notes only `lastBackupError`
    // leaves `lastBackupAt` as it was, while an explicit null clears a field.
    const runs = { ...readBackupRuns({ getSettings: () => stored }, profileId), ...changes };
    const profiles = isRecord(autoBackup?.profiles) ? autoBackup.profiles : {};
    return { autoBackup: { ...recordOf(autoBackup), profiles: { ...profiles, [profileId]: runs } } };
  });
}

function readNumbers(stored: Record<string, unknown>): Record<keyof typeof NUMBERS, number> {
  const read = (field: keyof typeof NUMBERS) => {
    const { min, max, fallback } = NUMBERS[field];
    // For `intervalDays`, "7.9" gives 7, 400 gives 365, and "abc" is not finite and gives the
    // fallback 7. A null counts as 0 and is raised to 1.
    const value = stored[field] === undefined ? Number.NaN : Math.floor(Number(stored[field]));
    return Number.isFinite(value) ? Math.min(Math.max(value, min), max) : fallback;
  };
  return {
    intervalDays: read('intervalDays'),
    hour: read('hour'),
    minute: read('minute'),
    retentionCount: read('retentionCount'),
  };
}

function knownCategories(ids: unknown): string[] {
  return listOf(ids).flatMap((id) => findCategory(id)?.id ?? []);
}
