/*
 * Runs the purge of the archive as a step of the nightly run. The user's retention is first
 * stretched by what the history of runs can vouch for, then handed to `purgeOldArchived` with the
 * cap. An error while reading the history or deleting is logged and goes no further, so the run
 * can carry on.
 */
import { purgeOldArchived } from '#desktop/memory/archived-purge.js';
import type { Settings } from '#desktop/settings/settings.js';
import { DAY_MS } from '#shared/values/durations.js';
import { findOldestKept } from '#shared/values/recorded-times.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { DreamRun } from '../dream-run.js';
import { readPurgeSettings } from '../purge-settings.js';
import type { RunHistory } from '../run-history.js';

type PurgeServices = {
  memoryManager: Pick<MemoryManager, 'getExchanges' | 'getMemories' | 'deleteEntriesBatch' | 'addTagsBatch'>;
  settingsManager: Pick<Settings, 'getSettings'>;
  history: Pick<RunHistory, 'readLastRuns'>;
};

const LOOKED_BACK_RUNS = 100;
/** Before a second night nothing goes. */
const NEVER_DAYS = 365_000;

/** Deletes for good what has been in the archive for long, if the user wants that. Only at night. */
export async function purgeArchive(run: DreamRun, services: PurgeServices): Promise<void> {
  const { log, options } = run;
  const { enabled, retentionDays, maxPerRun } = readPurgeSettings(services.settingsManager.getSettings());
  if (options.isDryRun || options.trigger !== 'nightly' || !enabled) return;
  log(`Phase 3b: Archived purge (retention=${retentionDays}d, cap=${maxPerRun})`);
  try {
    const result = await purgeOldArchived(
      { memoryManager: services.memoryManager, debugLog: (line) => log(String(line)) },
      {
        retentionDays: await findRetentionDays(retentionDays, services.history),
        maxDeletePerRun: maxPerRun,
      },
    );
    const { deleted, eligible, newlyStamped, capped } = result;
    // The tail appears only when the cap held something back: 7 gives ", 7 deferred by cap".
    const deferred = capped > 0 ? `, ${capped} deferred by cap` : '';
    log(
      `Archived purge complete: deleted ${deleted}, eligible ${eligible}, newly-stamped ${newlyStamped}${deferred}`,
    );
  } catch (error) {
    log(`Archived purge failed: ${errorMessage(error)}`);
  }
}

/** A memory goes only when its time was over by the clock of an earlier night as well. */
async function findRetentionDays(days: number, { readLastRuns }: PurgeServices['history']): Promise<number> {
  // Read once, because the same moment serves to find the limit and to turn it back into an age.
  // Two readings would shift the result by the time spent between them.
  const nowMs = Date.now();
  const nights = (await readLastRuns(LOOKED_BACK_RUNS)).map(({ timestamp }) => Date.parse(String(timestamp)));
  const oldestMs = findOldestKept(days * DAY_MS, nights, nowMs);
  // A limit that lies 45 days back gives a retention of 45 days. However far back it lies, even
  // without end, the purge gets a finite number of about a thousand years at most.
  return Math.min(NEVER_DAYS, (nowMs - oldestMs) / DAY_MS);
}
