import { DAY_MS, HOUR_MS } from '#base/clock/clock.js';
import { purgeOldArchived } from '#desktop/memory/archived-purge.js';
import type { Settings } from '#desktop/settings/settings.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { DreamRun } from '../dream-run.js';
import { readPurgeSettings } from '../purge-settings.js';
import type { RunHistory } from '../run-history.js';

type PurgeServices = {
  memoryManager: Pick<MemoryManager, 'getMemories' | 'deleteEntriesBatch' | 'addTagsBatch'>;
  settingsManager: Pick<Settings, 'getSettings'>;
  history: Pick<RunHistory, 'readLastRuns'>;
};

const MIN_AGE_OF_WITNESS_MS = 20 * HOUR_MS;
const LOOKED_BACK_RUNS = 100;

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
        retentionDays: retentionDays + (await daysSinceWitness(services.history)),
        maxDeletePerRun: maxPerRun,
      },
    );
    const { deleted, eligible, newlyStamped, capped } = result;
    const deferred = capped > 0 ? `, ${capped} deferred by cap` : '';
    log(
      `Archived purge complete: deleted ${deleted}, eligible ${eligible}, newly-stamped ${newlyStamped}${deferred}`,
    );
  } catch (error) {
    log(`Archived purge failed: ${errorMessage(error)}`);
  }
}

/**
 * One night with a clock that is a year ahead would delete the whole archive. So a memory goes only when its time was
 * over by the clock of an earlier run as well.
 */
async function daysSinceWitness({ readLastRuns }: PurgeServices['history']): Promise<number> {
  const nowMs = Date.now();
  const runs = await readLastRuns(LOOKED_BACK_RUNS);
  const ages = runs.map(({ timestamp }) => nowMs - Date.parse(String(timestamp)));
  const age = ages.find((ageMs) => ageMs >= MIN_AGE_OF_WITNESS_MS);
  return (age ?? 0) / DAY_MS;
}
