/*
 * Sends memories to a model in batches and tags each by its score as archived, low or reviewed.
 * Every batch is first cleared of deleted memories; then `askForScores` fetches the list,
 * `readScores` picks the usable scores and `take` stores the tags. The counts in `scoring` grow
 * with each batch and `isFair` judges the next one by them, so batches must run one after another.
 * The loop ends early when tags cannot be kept, when the model fails for good, or after too many
 * batches without scores.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { leaveOutDeleted } from '#desktop/memory/leave-out-deleted.js';
import { REVIEWED_TAG } from '#desktop/memory/restore-archived.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { ARCHIVED_TAG, type StoredEntry } from '#store/records/memory-entry.js';
import { BROKE_OFF, requestMemo } from '../../../assistant/lumora-identity/request-memo.js';
import { parseModelList } from '../../../models/model-output/parse-model-list.js';
import { isLastingFailure } from '../../../models/model-policy/no-text-error.js';
import type { DreamRun } from '../dream-run.js';
import { archiveTags, type Tagger, tagOrWarn } from './archive-memories.js';
import { QUALITY_PROMPT, readScores, writeMemories } from './scores.js';
import { LOW_QUALITY_TAG } from './worthless.js';

/**
 * Counts only what was stored, or in a dry run what would be. Each rated memory falls into one of
 * three groups, so `reviewed` is the sum of archived, low and validated.
 */
export type Scoring = {
  reviewed: number;
  archivedIds: string[];
  low: number;
  validated: number;
  /** What the user should know of the model that rates. */
  problem?: string;
};

const MAX_CONTENT_LENGTH = 500;
const PAUSE_MS = 1000;
/** After a large import, the first night alone would cost some dollars. */
const MAX_UNATTENDED_BATCHES = 25;
/** A model that cannot answer in the wanted form would be paid for all memories, every night. */
const MAX_FAILURES_IN_A_ROW = 3;

/** Of one batch, and of all that a run has rated. No one's memories are mostly worthless: then the model is no judge. */
const MAX_WORTHLESS_SHARE = { batch: 1 / 2, run: 1 / 4 };
/** So few are soon looked through in the archive, whatever their share. */
const ALWAYS_FAIR_COUNT = 10;

/** Has a model rate what the sweep has left, batch by batch, and archives what it finds worthless. */
export async function scoreMemories(
  run: DreamRun,
  memories: StoredEntry[],
  memoryManager: Tagger,
): Promise<Scoring> {
  const { log, options } = run;
  const { batchSize, scoreThreshold } = options;
  const scoring: Scoring = { reviewed: 0, archivedIds: [], low: 0, validated: 0 };
  log(`${memories.length} memories to LLM-score in batches of ${batchSize}`);
  // The last batch may be smaller: 61 memories in batches of 20 make 4. Without memories there are
  // none, and the loop is not entered.
  const batches = Math.ceil(memories.length / batchSize);
  const total = options.isUnattended ? Math.min(batches, MAX_UNATTENDED_BATCHES) : batches;
  if (total < batches) log(`${total} of ${batches} batches tonight; the others follow in the next nights`);

  let failuresInARow = 0;
  let doubtedCount = 0;
  let failure: unknown;
  for (let batch = 1; batch <= total; batch++) {
    await run.checkpoint();
    // Hours may have passed since they were listed.
    const judged = await leaveOutDeleted(
      memoryManager,
      memories.slice((batch - 1) * batchSize, batch * batchSize),
    );
    // A batch that was deleted altogether is no failure of the model, so it leaves the row of
    // failures as it is.
    if (judged.length === 0) continue;
    log(`LLM batch ${batch}/${total} (${judged.length} memories)`);
    // Otherwise the error of an earlier batch would be blamed for one that merely had no usable
    // scores.
    failure = undefined;
    const answer = await askForScores(batch, judged);
    const scores = readScores(answer ?? [], judged);
    if (scores.size > 0) {
      await take(scores);
      log(`LLM batch ${batch} scored: ${scores.size} entries`);
    } else {
      log(`LLM batch ${batch}: ${answer ? 'no usable scores' : 'JSON parse failed'}, skipping batch`);
    }
    // Scoring takes the stretch from 25 to 75 percent: after the first of 4 batches it stands at
    // 37.5.
    run.setProgress(25 + (batch / total) * 50);
    if (run.describeLoss()) {
      log('The other batches wait for the next run, as their scores could not be kept');
      break;
    }
    failuresInARow = scores.size > 0 ? 0 : failuresInARow + 1;
    const isGivenUp = failuresInARow === MAX_FAILURES_IN_A_ROW || isLastingFailure(failure);
    // A run of one or two batches can never reach three failures, so it also has a problem to tell
    // when none of its batches gave scores.
    if (isGivenUp || failuresInARow === total) {
      scoring.problem = `The model gave no scores${failure ? `: ${errorMessage(failure)}` : ''}`;
    }
    if (isGivenUp) {
      log(`${failuresInARow} batches in a row without scores; the others wait for the next run`);
      break;
    }
    if (batch < total) await wait(PAUSE_MS, undefined, { signal: run.signal });
  }
  if (doubtedCount > ALWAYS_FAIR_COUNT) {
    scoring.problem = `The model called too many memories worthless. ${doubtedCount} of them were kept: choose another model for background work`;
    log(scoring.problem);
  }
  const { reviewed, archivedIds, low, validated } = scoring;
  log(
    `Phase 2 complete: reviewed=${reviewed}, archived=${archivedIds.length}, low=${low}, validated=${validated}${options.isDryRun ? ' [dry run]' : ''}`,
  );
  return scoring;

  async function askForScores(batch: number, judged: StoredEntry[]): Promise<unknown[] | undefined> {
    try {
      const { memo, truncated } = await requestMemo(run, {
        system: QUALITY_PROMPT,
        prompt: writeMemories(judged, MAX_CONTENT_LENGTH),
        feature: 'memory-quality-scoring',
      });
      if (!memo) log(`LLM batch ${batch}: empty response`);
      const list = parseModelList(memo);
      // A reply that broke off is still used if a list can be read from it; otherwise it counts as
      // failed, with the reason in the log.
      if (truncated && !list) throw new Error(BROKE_OFF);
      const length = memo.lastIndexOf(']') + 1 - memo.indexOf('[');
      if (!list && /^[^[]*\[.*\]/s.test(memo)) {
        log(`LLM batch ${batch}: JSON.parse failed on extracted array (len=${length})`);
      }
      return list;
    } catch (error) {
      // A cancelled run must end here. Taken for a failed batch, it would go on as if the model
      // were at fault.
      run.signal.throwIfAborted();
      log(`LLM batch ${batch} failed: ${errorMessage(error)}`);
      failure = error;
      return undefined;
    }
  }

  async function take(scores: Map<string, number>): Promise<void> {
    const worthlessCount = [...scores.values()].filter((score) => score <= scoreThreshold).length;
    // Must come before the counts are raised below, as `isFair` adds this batch to them itself.
    const isTrusted = isFair(worthlessCount, scores.size);
    if (!isTrusted) doubtedCount += worthlessCount;
    const changes = [...scores].flatMap(([id, score]) => {
      const isWorthless = score <= scoreThreshold;
      if (isWorthless && isTrusted) return archiveTags(id, 'llm_scored');
      // With a threshold of 1, scores of 1, 2 and 5 become archived, low and reviewed. With 2, two
      // of three are worthless, more than half, so the batch is doubted and both are only marked
      // low.
      return [{ id, tag: isWorthless || score === 2 ? LOW_QUALITY_TAG : REVIEWED_TAG }];
    });
    const stored = await tagOrWarn(run, memoryManager, changes);
    scoring.reviewed += stored.size;
    for (const { id, tag } of changes) {
      if (!stored.has(id)) continue;
      if (tag === ARCHIVED_TAG) scoring.archivedIds.push(id);
      else if (tag === LOW_QUALITY_TAG) scoring.low += 1;
      else if (tag === REVIEWED_TAG) scoring.validated += 1;
    }
  }

  // Both limits must hold, and a batch passes or fails as a whole. Say 80 are reviewed and 18
  // archived, and 8 of the next 20 are worthless: that is under half the batch, but 26 of 100 is
  // over a quarter, so none of the 8 is archived.
  function isFair(worthlessCount: number, ratedCount: number): boolean {
    const archivedCount = scoring.archivedIds.length + worthlessCount;
    const reviewedCount = scoring.reviewed + ratedCount;
    return (
      worthlessCount <= ratedCount * MAX_WORTHLESS_SHARE.batch &&
      (archivedCount <= ALWAYS_FAIR_COUNT || archivedCount <= reviewedCount * MAX_WORTHLESS_SHARE.run)
    );
  }
}
