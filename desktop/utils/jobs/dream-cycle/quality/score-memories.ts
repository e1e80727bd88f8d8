import { setTimeout as wait } from 'node:timers/promises';
import type { StoredEntry } from '../../../../../src/backend/common/memory-entry.js';
import { errorMessage } from '../../../../../src/shared/unknown-values.js';
import { REVIEWED_TAG } from '../../../../memory/restore-archived.js';
import { readOnlyList } from '../../../assistant/lumora-identity/answer-lists.js';
import { requestMemo } from '../../../assistant/lumora-identity/request-memo.js';
import type { DreamRun } from '../dream-run.js';
import { archiveTags, type Tagger, tagOrWarn } from './archive-memories.js';
import { QUALITY_PROMPT, readScores, writeMemories } from './scores.js';
import { LOW_QUALITY_TAG } from './worthless.js';

export type Scoring = { reviewed: number; archivedIds: string[]; low: number; validated: number };

const MAX_CONTENT_LENGTH = 500;
const PAUSE_MS = 1000;
/** After a large import, the first night alone would cost some dollars. */
const MAX_UNATTENDED_BATCHES = 25;
/** A model that cannot answer in the wanted form would be paid for all memories, every night. */
const MAX_FAILURES_IN_A_ROW = 3;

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
  const batches = Math.ceil(memories.length / batchSize);
  const total = options.isUnattended ? Math.min(batches, MAX_UNATTENDED_BATCHES) : batches;
  if (total < batches) log(`${total} of ${batches} batches tonight; the others follow in the next nights`);

  let failuresInARow = 0;
  for (let batch = 1; batch <= total; batch++) {
    await run.checkpoint();
    const judged = memories.slice((batch - 1) * batchSize, batch * batchSize);
    log(`LLM batch ${batch}/${total} (${judged.length} memories)`);
    const answer = await askForScores(batch, judged);
    if (answer) {
      await take(readScores(answer, judged));
      log(`LLM batch ${batch} scored: ${answer.length} entries`);
    } else {
      log(`LLM batch ${batch}: JSON parse failed, skipping batch`);
    }
    run.setProgress(25 + (batch / total) * 50);
    failuresInARow = answer ? 0 : failuresInARow + 1;
    if (failuresInARow === MAX_FAILURES_IN_A_ROW) {
      log(`${failuresInARow} batches in a row without scores; the others wait for the next run`);
      break;
    }
    if (batch < total) await wait(PAUSE_MS, undefined, { signal: run.signal });
  }
  const { reviewed, archivedIds, low, validated } = scoring;
  log(
    `Phase 2 complete: reviewed=${reviewed}, archived=${archivedIds.length}, low=${low}, validated=${validated}${options.isDryRun ? ' [dry run]' : ''}`,
  );
  return scoring;

  async function askForScores(batch: number, judged: StoredEntry[]): Promise<unknown[] | null> {
    try {
      const { memo } = await requestMemo(run, {
        system: QUALITY_PROMPT,
        prompt: writeMemories(judged, MAX_CONTENT_LENGTH),
        feature: 'memory-quality-scoring',
      });
      if (!memo) log(`LLM batch ${batch}: empty response`);
      const list = readOnlyList(memo);
      const length = memo.lastIndexOf(']') + 1 - memo.indexOf('[');
      if (!list && /\[.*\]/s.test(memo)) {
        log(`LLM batch ${batch}: JSON.parse failed on extracted array (len=${length})`);
      }
      return list;
    } catch (error) {
      run.signal.throwIfAborted();
      log(`LLM batch ${batch} failed: ${errorMessage(error)}`);
      return null;
    }
  }

  async function take(scores: Map<string, number>): Promise<void> {
    // Some models find nearly everything worthless. What they say then tells nothing of the memories.
    const worst = [...scores.values()].filter((score) => score === 1);
    const isTrusted = worst.length <= scores.size / 2;
    const changes = [...scores].flatMap(([id, score]) => {
      const isWorthless = score <= scoreThreshold;
      if (isWorthless && isTrusted) {
        scoring.archivedIds.push(id);
        return archiveTags(id, 'llm_scored');
      }
      const isLow = isWorthless || score === 2;
      if (isLow) scoring.low += 1;
      else scoring.validated += 1;
      return [{ id, tag: isLow ? LOW_QUALITY_TAG : REVIEWED_TAG }];
    });
    scoring.reviewed += scores.size;
    await tagOrWarn(run, memoryManager, changes);
  }
}
