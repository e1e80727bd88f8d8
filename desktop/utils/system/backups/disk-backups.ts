/*
 * Runs a whole backup: it checks the target folder, brings the notebook lists up to date, then
 * writes one archive for the active profile and one for each partner, strictly one after the
 * other. Each archive is recorded as our own before old ones are pruned. How the run ended is
 * noted in the settings of the active profile. `current` is shared by the run and the quit
 * handler: it blocks a second run and lets quitting stop the first.
 */
import { join } from 'node:path';
import type { Clock } from '#base/clock/clock.js';
import { SETTINGS_CATEGORY } from '#shared/exports/data-management.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../../server/route-context.js';
import { appendBackupEntries, startManifest } from './backup-entries.js';
import { requireBackupFolder, requireChosenFolder } from './backup-folder.js';
import { createRetentionManager, type PruneOutcome } from './backup-retention.js';
import { getBackupsDir, noteBackupRun, readBackupConfig } from './backup-settings.js';
import { type BackupSource, listBackupSources, type SourceContext } from './backup-sources.js';
import { type WrittenBackup, writeBackup } from './backup-writer.js';

export type DiskBackupContext = SourceContext &
  Pick<RouteContext, 'debugLog' | 'desktopApp' | 'moveToTrash' | 'notebookManager'>;

/**
 * Tells of the active profile's archive only; those of the partners are written but not reported.
 */
export type DiskBackup = {
  result: WrittenBackup;
  destDir: string;
  prune: Pick<PruneOutcome, 'removed' | 'refused' | 'skipped'>;
};

/** Writes backups into a folder, one run at a time. */
export function createDiskBackups(context: DiskBackupContext, clock: Clock) {
  const { settingsManager, activeProfileId, desktopApp, debugLog, KESTRELBAY_ROOT } = context;
  const retention = createRetentionManager({ trashItem: context.moveToTrash, debugLog });
  let current: { run: Promise<DiskBackup>; stop: AbortController } | null = null;

  // The next start would find half a backup, which nobody ever removes.
  desktopApp.on('before-quit', async () => {
    // The abort has to come before the wait, or quitting would last as long as the whole backup.
    current?.stop.abort(new Error('Kestrelbay was closed during the backup'));
    await current?.run.catch(() => {});
  });

  /** Profiles do not share a folder, or the backups of one would push out those of another. */
  function getBackupDir(profileId = activeProfileId): string {
    return join(getBackupsDir(settingsManager, KESTRELBAY_ROOT), profileId);
  }

  /** Null while another run is going on. */
  async function runDiskBackup(): Promise<DiskBackup | null> {
    // Nothing is awaited between this check and the assignment to `current`, so two calls cannot
    // both get past it.
    if (current) return null;
    const stop = new AbortController();
    current = { run: backUpOrNoteWhy(stop.signal), stop };
    try {
      return await current.run;
    } finally {
      // Cleared after a failure too, or no later backup could start.
      current = null;
    }
  }

  async function backUpOrNoteWhy(signal: AbortSignal): Promise<DiskBackup> {
    try {
      return await backUpAll(signal);
    } catch (error) {
      const lastBackupError = errorMessage(error);
      // If that fails as well, what the backup has failed of matters more.
      await noteBackupRun(settingsManager, activeProfileId, { lastBackupError }).catch(() => {});
      throw error;
    }
  }

  async function backUpAll(signal: AbortSignal): Promise<DiskBackup> {
    // Taken before any work, so that the noted start and end span the partners' archives as well.
    const startedAt = new Date(clock.now()).toISOString();
    const { customDir } = readBackupConfig(settingsManager);
    if (customDir) await requireChosenFolder(customDir);
    await requireBackupFolder(getBackupDir(), KESTRELBAY_ROOT);
    // Lists of large notebooks are written now and then only.
    await context.notebookManager.writeIndexFiles();
    const [own, ...partners] = listBackupSources(context);
    const backup = await backUp(own, signal);
    for (const partner of partners) await backUp(partner, signal);
    // Reached only when all archives are written. If a partner's fails, the run is noted as
    // failed, although the active profile's archive is already in its folder.
    await noteBackupRun(settingsManager, activeProfileId, {
      lastBackupAt: new Date(clock.now()).toISOString(),
      lastBackupStartedAt: startedAt,
      lastBackupError: null,
    });
    debugLog('[backup] written');
    return backup;
  }

  async function backUp({ id, places }: BackupSource, signal: AbortSignal): Promise<DiskBackup> {
    const config = readBackupConfig(settingsManager);
    // Partners have no settings path. The category must also be missing from the list given to
    // `writeBackup`, which demands a manifest entry for each category it is told of.
    const categories = places.settingsPath
      ? config.categories
      : config.categories.filter((category) => category !== SETTINGS_CATEGORY);
    const destDir = getBackupDir(id);
    // The same object goes to the entries and to the writer: it is filled while the archive is
    // written, and the writer reads its file count afterwards.
    const manifest = startManifest(desktopApp.version, clock.now());
    const entries = appendBackupEntries(places, categories, manifest);
    const result = await writeBackup({ destDir, categories, manifest, entries, signal });
    // At once: a backup that is not noted as our own can never be removed.
    await retention.recordOwnership(destDir, result);
    // By now the new backup is complete, so trouble with old ones is turned into an outcome and
    // does not fail the run.
    const prune = config.retentionEnabled
      ? await retention.pruneOldBackups({ destDir, retentionCount: config.retentionCount }).catch(keepAll)
      : { removed: [], refused: [], skipped: 'retention-disabled' };
    return { result, destDir, prune };
  }

  function keepAll(): DiskBackup['prune'] {
    debugLog('[backup] old backups were not looked at; all are kept');
    return { removed: [], refused: [], skipped: 'retention-error' };
  }

  return { getBackupDir, runDiskBackup };
}
