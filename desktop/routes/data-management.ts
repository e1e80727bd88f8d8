/*
 * Serves the export as a stream and the backups on disk, together with their settings and status.
 * An export packs the chosen categories of one profile straight into the response; a disk backup
 * goes through runDiskBackup, which the schedule and the manual route share. The schedule starts
 * as soon as the routes are created, and it is armed again after each change of settings and each
 * manual backup, so that the next time it reports is up to date.
 */
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { type Response, Router } from 'express';
import { writeZip } from '#base/archives/zip-writer.js';
import { systemClock } from '#base/clock/clock.js';
import type { AutoBackupStatus, BackupNowAnswer } from '#shared/exports/data-management.js';
import { localDay } from '#shared/values/local-day.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../server/route-context.js';
import { appendBackupEntries, startManifest } from '../utils/system/backups/backup-entries.js';
import { listBackups, takeBackupFolder } from '../utils/system/backups/backup-folder.js';
import { createBackupSchedule } from '../utils/system/backups/backup-schedule.js';
import {
  changeBackupConfig,
  getDefaultBackupDir,
  readBackupConfig,
  readBackupRuns,
} from '../utils/system/backups/backup-settings.js';
import { listBackupSources } from '../utils/system/backups/backup-sources.js';
import { createDiskBackups, type DiskBackupContext } from '../utils/system/backups/disk-backups.js';
import { answerSurvey } from '../utils/system/file-surveys/answer-survey.js';
import { onFailure, Refusal } from '../utils/system/http/refusal.js';

type DataManagementContext = DiskBackupContext &
  Pick<RouteContext, 'clock' | 'errands' | 'notificationStore'>;

/** Copies of the user's data: for a download, and by themselves in a folder. They come back as new profiles only. */
export function createDataManagementRoutes(context: DataManagementContext) {
  const { errands, settingsManager, activeProfileId, KESTRELBAY_ROOT, desktopApp, debugLog } = context;
  const { clock = systemClock } = context;
  const { getBackupDir, runDiskBackup } = createDiskBackups(context, clock);
  const schedule = createBackupSchedule({ ...context, clock, runDiskBackup });
  schedule.start();
  const router = Router();

  router.get('/data/categories', onFailure({ error: 'Failed to list categories' }), async (_req, res) => {
    // The list of sources begins with the active profile and goes on with its partners. This line
    // and readStatus both rely on that order.
    const [{ places }] = listBackupSources(context);
    await answerSurvey(res, 'dataCategories', places);
  });

  router.post('/data/export', onFailure({ error: 'Export failed:' }), async (req, res) => {
    const { categories, profileId = activeProfileId } = recordOf(req.body);
    if (!Array.isArray(categories) || categories.length === 0) {
      throw new Refusal(400, 'categories array is required');
    }
    // Only the active profile and its partners are in this list, so the id of any other profile
    // ends in a 404.
    const source = listBackupSources(context).find(({ id }) => id === profileId);
    if (!source) throw new Refusal(404, 'This profile is no partner of yours');
    // The archive is made from files on disk, so the notebook's index files have to be written
    // before packing starts.
    await context.notebookManager.writeIndexFiles();
    const manifest = startManifest(desktopApp.version, clock.now());
    // A generator does no work until it is asked, so packing begins with the first next() below.
    const archive = writeZip(appendBackupEntries(source.places, categories, manifest));
    // An unreadable file at the very beginning can still be told; later the connection breaks.
    const first = await archive.next();
    const suffix = source.id === activeProfileId ? '' : `-${source.id}`;
    const fileName = `kestrelbay-backup-${localDay(clock.now())}${suffix}.zip`;
    // The headers wait until the first piece of the archive is there. A failure before that can
    // still be answered as an ordinary error.
    res.type('application/zip').set('Content-Disposition', `attachment; filename="${fileName}"`);
    await sendArchive(res, first.value, archive);
  });

  // Puts the piece already taken back in front of the rest, since a generator cannot be rewound
  // and the zip would lack its beginning. Errors end here, because once the body has begun no
  // second answer can be sent.
  async function sendArchive(res: Response, first: Buffer, rest: AsyncGenerator<Buffer>): Promise<void> {
    async function* all() {
      yield first;
      yield* rest;
    }
    try {
      // The pipeline asks for more only as the client takes it, so a large archive need not fit
      // into memory, and on an error it closes both ends.
      await pipeline(Readable.from(all()), res);
    } catch {
      // The broken connection tells the reader that the file is not whole.
      debugLog('[backup] an export ended early');
    }
  }

  async function readStatus(): Promise<AutoBackupStatus> {
    const config = readBackupConfig(settingsManager);
    const { lastBackupAt = null, lastBackupError = null } = readBackupRuns(settingsManager, activeProfileId);
    const backupDir = getBackupDir();
    // Skips the first source, the active profile itself; the others are its partners.
    const [, ...partners] = listBackupSources(context);
    return {
      ...config,
      lastBackupAt,
      lastBackupError,
      backupDir,
      defaultDir: getDefaultBackupDir(KESTRELBAY_ROOT),
      nextScheduledAt: schedule.getNextScheduledAt(),
      backups: await listBackups(backupDir),
      partners: partners.map(({ id, name }) => ({ id, name })),
    };
  }

  router.get(
    '/data/auto-backup',
    onFailure({ error: 'Failed to read auto-backup config' }),
    async (_req, res) => {
      res.json(await readStatus());
    },
  );

  router.post(
    '/data/auto-backup',
    onFailure({ error: 'Failed to update auto-backup config:' }),
    async (req, res) => {
      const { customDir } = recordOf(req.body);
      // An empty text asks for no folder of its own and is saved without this check. Any other is
      // taken before the settings change, so a refused folder leaves both the old settings and the
      // running schedule in place.
      if (typeof customDir === 'string' && customDir.trim() !== '') {
        await takeBackupFolder(customDir.trim(), KESTRELBAY_ROOT);
      }
      await changeBackupConfig(settingsManager, req.body);
      // Has to come after saving, because the next time is worked out from the new settings, and
      // before readStatus, which reports that time.
      schedule.armBackupSchedule();
      res.json(await readStatus());
    },
  );

  const backUp = async (): Promise<BackupNowAnswer> => {
    // Comes back empty while another backup is running, which may also be one that the schedule
    // began.
    const backup = await runDiskBackup();
    if (!backup) throw new Refusal(409, 'A backup is already in progress.');
    // The next one counts from this one.
    schedule.armBackupSchedule();
    const { result, destDir, prune } = backup;
    return {
      success: true,
      fileName: result.fileName,
      sizeBytes: result.sizeBytes,
      fileCount: result.fileCount,
      backupDir: destDir,
      prunedCount: prune.removed.length,
      retentionSkipped: prune.skipped,
      retentionKeptUnprovable: prune.refused.length,
      backups: await listBackups(destDir),
    };
  };
  router.post('/data/backup-now', onFailure({ error: 'Backup failed:' }), async (req, res) => {
    const errand = 'backup';
    // The fixed name makes manual backups one errand, and a second is refused while the first goes
    // on.
    const answer = errands.run(errand, backUp, {
      failure: res.locals.failure,
      refusesSecond: true,
    });
    await errands.respond(req, res, { errand, answer });
  });

  return router;
}
