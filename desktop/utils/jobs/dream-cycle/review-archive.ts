/*
 * Has a model rate a sample of archived memories again and restores those that reach the threshold
 * of `autoRestore`. `reviewArchive` goes through the sample batch by batch; what an answer leaves
 * unscored is asked about one by one, and both ways fill the same map of scores. A failed request
 * does not end the review by itself: its error is kept in `failure`, which is thrown only if no
 * memory got a score at all. The scores then become candidates, best first, and `restore` chooses
 * among these.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { DebugLog } from '#base/debug-log.js';
import {
  type ArchiveReview,
  type AutoRestore,
  RESTORED_FROM,
  type RestoreCandidate,
} from '#shared/memory/dream-cycle.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { cutText } from '#shared/texts/cut-text.js';
import { errorMessage, recordOf } from '#shared/values/unknown-values.js';
import { tagAsker } from '#store/exchanges/tag-asker.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { changeArchive } from '../../../memory/archived-purge.js';
import { REASON_PREFIX, restoreArchived } from '../../../memory/restore-archived.js';
import type { RouteContext } from '../../../server/route-context.js';
import { BROKE_OFF, requestMemo } from '../../assistant/lumora-identity/request-memo.js';
import { parseModelList } from '../../models/model-output/parse-model-list.js';
import { isLastingFailure } from '../../models/model-policy/no-text-error.js';
import { ARCHIVE_REVIEW_PROMPT, isScore, readScores, writeMemories } from './quality/scores.js';

type Review = {
  sample: StoredEntry[];
  batchSize: number;
  autoRestore: AutoRestore;
  /** Aborted when nobody waits for the answer any more: no further model is asked, and nothing restored. */
  signal: AbortSignal;
};
type Services = Pick<RouteContext, 'writeMemo'> & {
  memoryManager: Pick<MemoryManager, 'addTagsBatch' | 'getExchanges' | 'getMemories' | 'removeTagsBatch'>;
  debugLog: DebugLog;
};

/**
 * One limit for what the model reads and for what a candidate shows, so that a score can be
 * compared with the text it was given for.
 */
const SNIPPET_LENGTH = 300;
const WORTH_KEEPING = 3;
/** Asked about them one by one, some models still find no words: the others of the batch would only cost. */
const MAX_SILENT_IN_A_ROW = 3;
// Both keep the calls below what providers allow in a minute.
const PAUSE_AFTER_SINGLE_MS = 150;
const PAUSE_BETWEEN_BATCHES_MS = 500;

/** Asks a model again about archived memories, to find those that should not be there. */
export async function reviewArchive(
  { sample, batchSize, autoRestore, signal }: Review,
  services: Services,
): Promise<ArchiveReview> {
  const { memoryManager, debugLog } = services;
  const scores = new Map<string, number>();
  let batchFailures = 0;
  let retrySuccesses = 0;
  // The error of the latest failed request, written by `scoreItems`. A later success does not
  // clear it.
  let failure: unknown;
  for (let start = 0; start < sample.length; start += batchSize) {
    if (start > 0) await wait(PAUSE_BETWEEN_BATCHES_MS);
    // The pause before does not know the signal, so an abort during it is noticed here, before
    // another request is made.
    signal.throwIfAborted();
    const batch = sample.slice(start, start + batchSize);
    const scoredBefore = scores.size;
    const answer = await scoreItems(batch);
    // An empty list is an answer too and counts as no failure; its memories go on to the single
    // questions.
    if (!answer) {
      batchFailures += 1;
      debugLog('[review-archived] a batch returned no parseable scores');
    }
    for (const [id, score] of readScores(answer ?? [], batch)) scores.set(id, score);
    await scoreOneByOne(batch.filter(({ id }) => !scores.has(id)));
    // Who can rate none of a batch rates no other one either.
    if (scores.size === scoredBefore) break;
  }

  // Nothing may be restored once the caller has gone, even if all scores are there.
  signal.throwIfAborted();
  if (scores.size === 0 && failure) throw failure;
  // An unscored memory counts as 0 here and so drops out. Scores of 5, 3 and 2 and one memory
  // without any give two candidates, three reviewed and a rate of 2/3.
  const candidates = sample
    .map((memory) => toCandidate(memory, scores.get(memory.id) ?? 0))
    .filter(({ reviewScore }) => reviewScore >= WORTH_KEEPING)
    .sort((a, b) => b.reviewScore - a.reviewScore);
  return {
    totalSampled: sample.length,
    reviewed: scores.size,
    candidates,
    candidateRate: scores.size > 0 ? candidates.length / scores.size : 0,
    batchFailures,
    retrySuccesses,
    autoRestore,
    ...(await restore(candidates)),
  };

  async function scoreOneByOne(memories: StoredEntry[]): Promise<void> {
    let silentCount = 0;
    for (const memory of memories) {
      signal.throwIfAborted();
      // `failure` may stem from the request for the whole batch: if that one is lasting, not even
      // the first single question is asked.
      if (silentCount === MAX_SILENT_IN_A_ROW || isLastingFailure(failure)) return;
      const single = (await scoreItems([memory])) ?? [];
      // Whatever id the model has written, it was asked about this one.
      const score = readScores(single, [memory]).get(memory.id) ?? recordOf(single[0]).score;
      // Only silence without a break adds up: none, none, 4, none leaves the count at 1, and the
      // questions go on.
      silentCount = isScore(score) ? 0 : silentCount + 1;
      if (isScore(score)) {
        scores.set(memory.id, score);
        retrySuccesses += 1;
      }
      await wait(PAUSE_AFTER_SINGLE_MS);
    }
  }

  // Gives undefined both when the request fails and when its text holds no list. Only the first
  // case sets `failure`.
  async function scoreItems(items: StoredEntry[]): Promise<unknown[] | undefined> {
    try {
      const { memo, truncated } = await requestMemo(services, {
        system: ARCHIVE_REVIEW_PROMPT,
        prompt: writeMemories(items, SNIPPET_LENGTH),
        feature: 'archive-review-scoring',
        signal,
      });
      const list = parseModelList(memo);
      // Caught just below, so that an answer that broke off becomes the `failure` of the review.
      // If a list could still be read from it, that list is used.
      if (truncated && !list) throw new Error(BROKE_OFF);
      return list;
    } catch (error) {
      debugLog('[review-archived] scoreItems error');
      failure = error;
      return undefined;
    }
  }

  // An error while restoring is returned as `restoreError` instead of thrown, as the scores
  // already paid for would be lost with it.
  async function restore(candidates: RestoreCandidate[]) {
    // The candidates have `WORTH_KEEPING` or more already, so a threshold below that would choose
    // no further ones.
    const chosen = candidates.filter(({ reviewScore }) => reviewScore >= RESTORED_FROM[autoRestore]);
    if (chosen.length === 0) return { restored: 0, restoreError: null };
    try {
      const ids = chosen.map(({ id }) => id);
      const restored = await changeArchive(() => restoreArchived(memoryManager, ids));
      debugLog('[review-archived] auto-restored');
      return { restored, restoreError: null };
    } catch (error) {
      debugLog('[review-archived] auto-restore failed');
      return { restored: 0, restoreError: errorMessage(error) };
    }
  }
}

/**
 * The length is that of the whole content, not of the snippet beside it.
 */
function toCandidate(memory: StoredEntry, reviewScore: number): RestoreCandidate {
  const { id, type, timestamp = null, content, tags = [] } = tagAsker(memory);
  return {
    id,
    type,
    timestamp,
    contentSnippet: cutText(content, SNIPPET_LENGTH),
    contentLength: content.length,
    tags,
    reviewScore,
    oldReason: tagValue(tags, REASON_PREFIX) ?? 'unknown',
  };
}
