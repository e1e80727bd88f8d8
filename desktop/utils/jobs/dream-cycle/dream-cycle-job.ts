import { filterInSlices } from '#base/processes/work-slices.js';
import { explainDiskFailure } from '#shared/application/disk-failure.js';
import type { DreamResult, DreamSummary } from '#shared/memory/dream-cycle.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { leaveOutDeleted } from '../../../memory/leave-out-deleted.js';
import type { Memo, MemoRequest, WriteMemo } from '../../models/memos/write-memo.js';
import { withStop } from '../../models/model-policy/with-stop.js';
import { runStartedBy } from '../../models/usage-log/started-by-hand.js';
import type { JobBody, JobRun } from '../registry/internal-jobs.js';
import { type DreamOptions, type DreamRun, type DreamServices, readDreamOptions } from './dream-run.js';
import { auditKeystones } from './keystone-audit/audit-keystones.js';
import { saveLastDreamRun } from './last-runs.js';
import { maintainPersona } from './persona/maintain-persona.js';
import { cleanVectors } from './quality/clean-vectors.js';
import { purgeArchive } from './quality/purge-archive.js';
import { type Scoring, scoreMemories } from './quality/score-memories.js';
import { sweepMemories } from './quality/sweep-memories.js';
import { isCurated, isJudged } from './quality/worthless.js';
import { createRunHistory } from './run-history.js';
import { summarizeRun } from './summarize-run.js';

const NOT_SCORED: Scoring = { reviewed: 0, archivedIds: [], low: 0, validated: 0 };

/**
 * What happens to the memories while the user sleeps: the worthless ones go to the archive, Lumora looks at who she is,
 * and the user's keystones are checked. Each step stores what it has done, so that a run that was cut short costs
 * nothing: the next one goes on with what is left.
 */
export function createDreamCycleJob(services: DreamServices): JobBody {
  const { memoryManager, settingsManager, activeProfileId, writeMemo } = services;
  const history = createRunHistory(services);

  return async function runDreamCycle(job, givenOptions) {
    try {
      const options = readDreamOptions(givenOptions);
      return await runStartedBy(options.isUnattended ? 'program' : 'user', () => dream(job, options));
    } catch (error) {
      if (!job.signal.aborted) job.log(`Dream cycle fatal error: ${errorMessage(error)}`);
      throw error;
    }
  };

  async function dream(job: JobRun, options: DreamOptions) {
    const startedMs = Date.now();
    const { log } = job;
    const { isScoring, scoreThreshold, batchSize, isDryRun } = options;
    log(
      `Starting dream cycle (llmScoring=${isScoring}, scoreThreshold=${scoreThreshold}, batchSize=${batchSize}, dryRun=${isDryRun})`,
    );
    log('Phase 1: Heuristic sweep');
    const memories = await memoryManager.getMemories();
    const calls = watchCalls(withStop({ writeMemo }, job.signal).writeMemo);
    const run: DreamRun = { ...job, ...calls, options, memories };
    log(`Loaded ${run.memories.length} total memories`);
    const curated = await curateMemories(run, startedMs);

    await run.checkpoint();
    const selfNotesGenerated = await maintainPersona(run, services);
    await run.checkpoint();
    // Since the night began, the user may have deleted some.
    const left = await leaveOutDeleted(memoryManager, memories);
    const keystoneAudit = await auditKeystones({ ...run, memories: left }, services);
    await run.checkpoint();
    const result: DreamResult = {
      ...curated.summary,
      selfNotesGenerated,
      ...(keystoneAudit && { keystoneAudit }),
    };
    const message = report(result, log);
    const problem = run.describeLoss() ?? curated.problem ?? calls.describeSilence();
    return { message: problem ? `${message}. ${problem}` : message, result };
  }

  async function curateMemories(run: DreamRun, startedMs: number) {
    const { log, options, memories } = run;
    const unjudged = await filterInSlices(memories, (entry) => isCurated(entry) && !isJudged(entry));
    // "Penicillin." is worth nothing without its question.
    const candidates = await (await memoryManager.getExchanges()).listWhole(unjudged);
    log(`${candidates.length} embeddable memories after filtering (skipped tagged)`);
    const sweep = await sweepMemories(run, candidates, memoryManager);
    const scoring = await score(run, candidates, sweep.archivedIds);
    await run.checkpoint();
    run.setProgress(75);
    const cleanup = await cleanVectors(run, [...sweep.archivedIds, ...scoring.archivedIds], memoryManager);
    await purgeArchive(run, { memoryManager, settingsManager, history });
    run.setProgress(90);

    log('Phase 4: Saving summary');
    const summary: DreamSummary = summarizeRun(run, startedMs, { sweep, scoring, cleanup });
    await history.saveSummary(summary, log);
    if (!options.isDryRun) {
      await saveLastDreamRun(settingsManager, activeProfileId, summary.timestamp).catch((error) => {
        log(`Failed to persist lastDreamRunAt: ${errorMessage(error)}`);
      });
    }
    return { summary, problem: scoring.problem };
  }

  async function score(run: DreamRun, candidates: StoredEntry[], archivedIds: string[]): Promise<Scoring> {
    if (!run.options.isScoring) {
      run.log('Phase 2: Skipped (llmScoring=false)');
      return NOT_SCORED;
    }
    if (run.describeLoss()) {
      run.log('Phase 2: Skipped (scores could not be kept)');
      return NOT_SCORED;
    }
    run.log('Phase 2: LLM quality scoring');
    const archived = new Set(archivedIds);
    const left = candidates.filter(({ id }) => !archived.has(id));
    return scoreMemories(run, left, memoryManager);
  }
}

/**
 * Each phase only logs that its model has failed, or that its work was not kept. Where none of them got an answer, or
 * something was lost, the user has to know.
 */
function watchCalls(writeMemo: WriteMemo) {
  let isAnswered = false;
  let failure: unknown;
  let loss: Error | undefined;
  return {
    noteFailure(error: unknown): void {
      const reason = error instanceof Error && explainDiskFailure(error);
      if (reason) loss ??= new Error(`Not everything could be kept: ${reason}`);
    },
    describeLoss: () => loss?.message,
    async writeMemo(request: MemoRequest): Promise<Memo> {
      if (loss) throw loss;
      try {
        const memo = await writeMemo(request);
        isAnswered = true;
        return memo;
      } catch (error) {
        failure = error;
        throw error;
      }
    },
    describeSilence: () =>
      failure && !isAnswered ? `No model has answered: ${errorMessage(failure)}` : undefined,
  };
}

/** Answers what the user is told. */
function report(result: DreamResult, log: JobRun['log']): string {
  const { totalArchived, llmValidated, embeddingsRemoved, selfNotesGenerated } = result;
  const { heuristicArchived, llmArchived, orphanEdgesArchived } = result;
  if (result.dryRun) {
    const message = `Dry run, nothing was changed: ${totalArchived} would be archived, ${llmValidated} validated`;
    log(message);
    return message;
  }
  const selfNotes = selfNotesGenerated.length > 0 ? `, self-notes: [${selfNotesGenerated.join(', ')}]` : '';
  log(
    `Dream cycle complete: ${totalArchived} archived (${heuristicArchived} heuristic + ${llmArchived} LLM), ${orphanEdgesArchived} orphan edges, ${llmValidated} validated, ${embeddingsRemoved} embeddings removed${selfNotes}`,
  );
  const plain =
    totalArchived > 0
      ? 'What is worth nothing was set aside. You can bring it back.'
      : 'Nothing was set aside.';
  return `${plain} ${totalArchived} archived, ${llmValidated} validated, ${embeddingsRemoved} embeddings removed`;
}
