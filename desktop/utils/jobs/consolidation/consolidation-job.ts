import { isAnyDeleted, leaveOutDeleted } from '#desktop/memory/leave-out-deleted.js';
import type { ConsolidationSummary } from '#shared/memory/consolidation.js';
import { countOf } from '#shared/texts/count-of.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { RouteContext } from '../../../server/route-context.js';
import { LEGACY } from '../../models/model-policy/cloud-chains.js';
import { isDeclined, isLastingFailure } from '../../models/model-policy/no-text-error.js';
import { runStartedBy } from '../../models/usage-log/started-by-hand.js';
import type { JobBody, JobReport, JobRun } from '../registry/internal-jobs.js';
import { type ConsolidationOptions, readConsolidationOptions } from './consolidation-options.js';
import { describeMemory } from './describe-memory.js';
import { findGroups, listPending, type MemoryGroup } from './find-groups.js';
import { createFollowOns, type FollowOnServices } from './follow-ons.js';
import { createLastConsolidation } from './last-consolidation.js';
import { createRefusedGroups } from './refused-groups.js';
import { askForMemo, type MemoStore, orderByProject, storeMemo, takeReadable } from './write-memo.js';

type ConsolidationServices = FollowOnServices &
  Pick<RouteContext, 'debugLogPath' | 'KESTRELBAY_ROOT' | 'resolvedPaths' | 'writeMemo'> & {
    memoryManager: MemoStore & Pick<MemoryManager, 'getExchanges' | 'getMemories'>;
  };

/** So many in a row mean that there is no model, and that asking on would only cost. */
const MAX_FAILURES = 3;

/**
 * Has old memories summed up, month by month, in as many memos as it takes to read them all. What a memo covers is stored
 * with it, so a run that was cut short costs nothing, and the next one goes on.
 */
export function createConsolidationJob(services: ConsolidationServices): JobBody {
  const { memoryManager, settingsManager } = services;
  const queueNightlyFollowOns = createFollowOns(services);
  const lastConsolidation = createLastConsolidation(services);
  const refusedGroups = createRefusedGroups(services);

  return async function runConsolidationWrite(run, givenOptions) {
    const options = readConsolidationOptions(givenOptions);
    const { trigger, isDreamWanted } = options;
    const { log } = run;
    let report: JobReport;
    try {
      report = await runStartedBy(trigger ? 'program' : 'user', () => consolidate(run, options));
    } catch (error) {
      if (trigger === 'nightly' && !run.signal.aborted) {
        const reason = 'consolidation failed — running independent jobs anyway';
        queueNightlyFollowOns({ trigger, log, reason, isDreamWanted });
      }
      throw error;
    }
    // Of several that were queued, the last one does it for all.
    if (!run.isNextWaiting()) queueNightlyFollowOns({ trigger, log, isDreamWanted });
    return report;
  };

  async function consolidate(run: JobRun, options: ConsolidationOptions): Promise<JobReport> {
    const { log } = run;
    const { olderThanDays, maxItemsPerGroup, maxGroups } = options;
    log(
      `Starting consolidation write (olderThanDays=${olderThanDays}, maxItemsPerGroup=${maxItemsPerGroup}, maxGroups=${maxGroups})`,
    );
    const found = await findGroups(memoryManager, options);
    log(`Memory: ${describeMemory()}`);
    log(`Rolling window: ${found.coveredCount} items already consolidated`);
    const groups = found.groups.filter(({ key }) => options.groupKeys?.has(key) ?? true);
    const pending = await refusedGroups.putLast(listPending(groups));
    const chosen = options.isForAllGroups ? pending : pending.slice(0, maxGroups);
    const deferred = `${countOf(found.deferredCount, 'newer item')} deferred until ≥${olderThanDays}d old`;
    log(
      `${found.eligibleCount} items eligible (≥${olderThanDays}d old) → ${groups.length} groups; ${pending.length} with uncovered items; will process ${chosen.length}.${found.deferredCount > 0 ? ` (${deferred})` : ''}`,
    );

    const startedMs = Date.now();
    const { worked, model, provider, finishedCount, failedCount } = await workGroups(run, chosen, options);
    const itemsCovered = worked.reduce((sum, { items }) => sum + items, 0);
    const groupsProcessed = new Set(worked.map(({ key }) => key)).size;
    await saveSummary(run, {
      timestamp: new Date().toISOString(),
      durationMs: Date.now() - startedMs,
      trigger: options.trigger ?? 'manual',
      model: model ?? (settingsManager.getSettings().processingModel || LEGACY.processingDefault),
      provider,
      groupsProcessed,
      memosCreated: worked.length,
      itemsCovered,
      totalCandidates: found.eligibleCount,
      totalGroups: groups.length,
      pendingGroups: pending.length,
      groupsLeft: pending.length - finishedCount,
      groups: worked,
    });
    const done = `Processed ${countOf(groupsProcessed, 'group')} covering ${itemsCovered} items`;
    return {
      message: failedCount > 0 ? `${done}. ${failedCount} not finished: the next run tries again.` : done,
      result: { memosCreated: worked.length, itemsCovered, failedCount },
    };
  }

  /** Rejects when the model has written nothing at all. */
  async function workGroups(
    run: JobRun,
    groups: MemoryGroup[],
    { maxItemsPerGroup, trigger }: ConsolidationOptions,
  ) {
    const worked: ConsolidationSummary['groups'] = [];
    let author: { model?: string; provider?: string } = {};
    let failures: unknown[] = [];
    let finishedCount = 0;
    let answeredCount = 0;
    const total = groups.reduce((sum, { uncovered }) => sum + uncovered.length, 0);
    let coveredCount = 0;
    for (const { key, uncovered } of groups) {
      // Where it takes several memos, each should tell of one project as far as possible.
      const isOneMemo = takeReadable(uncovered.slice(0, maxItemsPerGroup)).length === uncovered.length;
      let left = isOneMemo ? uncovered : orderByProject(uncovered);
      while (left.length > 0) {
        await run.checkpoint();
        left = await leaveOutDeleted(memoryManager, left);
        if (left.length === 0) break;
        const entries = takeReadable(left.slice(0, maxItemsPerGroup));
        run.log(`Summarizing group ${key} (${entries.length} new items)...`);
        run.log(`Calling /api/memo/generate (items=${entries.length})`);
        const answer = await askForMemo(services, key, entries, run.signal).catch((error: unknown) => {
          run.signal.throwIfAborted();
          run.log(`Model memo generation failed: ${errorMessage(error)}`);
          failures.push(error);
        });
        if (!answer) {
          if (isDeclined(failures.at(-1))) await refusedGroups.note(key);
          break;
        }
        failures = [];
        if (answer.model) author = { model: answer.model, provider: answer.provider ?? undefined };
        if (await isAnyDeleted(memoryManager, entries)) {
          run.log(`Some of group ${key} was deleted meanwhile: summing up what is left`);
          continue;
        }

        const { memoId, linkCount } = await storeMemo({ key, memo: answer.memo, entries }, memoryManager);
        run.log(`Created memo ${memoId} for group ${key}`);
        run.log(`Linked ${linkCount} items to memo ${memoId}`);
        worked.push({ key, items: linkCount, memoId });
        left = left.slice(entries.length);
        coveredCount += entries.length;
        run.setProgress((100 * coveredCount) / total);
        run.log(`Memory: ${describeMemory()} after ${key}`);
        // What nobody has asked for should cost little: the next nights go on with the group.
        if (trigger) break;
      }
      if (left.length === 0) finishedCount += 1;
      if (failures.length === 0) answeredCount += 1;
      if (failures.length === MAX_FAILURES || isLastingFailure(failures.at(-1))) break;
    }
    if (worked.length === 0 && failures.length > 0) throw failures.at(-1);
    return { worked, ...author, finishedCount, failedCount: groups.length - answeredCount };
  }

  async function saveSummary(run: JobRun, summary: ConsolidationSummary): Promise<void> {
    await lastConsolidation.save(summary).catch((error) => {
      run.log(`Failed to save run summary: ${errorMessage(error)}`);
    });
  }
}
