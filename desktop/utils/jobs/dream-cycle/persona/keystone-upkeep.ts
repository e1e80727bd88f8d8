/*
 * Runs the keystone cycles strictly one after another: revision, pairwise audit, then the review
 * of pending ones unless the settings turn it off. All go through one inner helper, which passes a
 * checkpoint, starts the cycle and logs why it did not run. A cycle that fails is noted and
 * logged, and the next one still gets its turn.
 */
import type { SettingsValues } from '#desktop/settings/settings.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { runPairwiseAudit } from '../../../assistant/lumora-identity/lumora-keystone-pairwise-merge.js';
import { runPendingReview } from '../../../assistant/lumora-identity/lumora-keystone-pending-review.js';
import { runKeystoneRevisionCycle } from '../../../assistant/lumora-identity/lumora-keystone-revision.js';
import type { CycleOptions } from '../../../assistant/lumora-identity/run-alone.js';
import type { DreamRun } from '../dream-run.js';

type Cycle = (options: CycleOptions) => Promise<{ ran: boolean; reason?: string }>;

/** Lumora keeps her keystones in order. Each cycle decides by itself whether it is worth its cost tonight. */
export async function tendKeystones(
  { log, writeMemo, checkpoint, noteFailure }: DreamRun,
  { profileRoot, settings }: { profileRoot: string; settings: SettingsValues },
): Promise<void> {
  await run('Phase 5d-revision', runKeystoneRevisionCycle, 'no candidates');
  await run('Phase 5e', runPairwiseAudit, 'no merges');
  // Only an explicit false turns the review off; a setting that is missing leaves it on.
  if (settings.lumoraPendingReview === false) log('Phase 5g: skipped (lumoraPendingReview disabled)');
  else await run('Phase 5g', runPendingReview, 'nothing to review');

  async function run(phase: string, cycle: Cycle, otherwise: string): Promise<void> {
    // Stands outside the try, so that a checkpoint that throws ends the whole upkeep instead of
    // being logged as the failure of one cycle.
    await checkpoint();
    try {
      const { ran, reason } = await cycle({ profileRoot, writeMemo, manual: false, log });
      if (!ran) log(`${phase}: skipped (${reason || otherwise})`);
    } catch (error) {
      noteFailure(error);
      log(`${phase} error: ${errorMessage(error)}`);
    }
  }
}
