/*
 * Has a model look again at a few active keystones that have gone untouched for a week or more,
 * and applies its judgements to the store. The active keystones are read once, up to five are
 * picked for review, and the others go into the prompt as context. Each element of the answer
 * becomes a judgement with ids. Inside one edit, judgements on keystones that have changed since
 * the read are dropped, then reaffirmations are applied, then transformations. Each way out before
 * that edit leaves the store untouched and gives a reason.
 */
import { compareTexts } from '#base/text/compare-texts.js';
import type {
  KeystoneRevisionEntry,
  LumoraKeystone,
  RevisionCycleResult,
} from '#shared/lumora/lumora-identity.js';
import { DAY_MS } from '#shared/values/durations.js';
import { errorMessage, isRecord, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { parseModelList } from '../../models/model-output/parse-model-list.js';
import { hydrateIndices } from '../llm-refs/llm-refs.js';
import {
  type Applier,
  applyMerge,
  applyReaffirm,
  applyRefine,
  applyRetire,
  applySupersede,
  type Disposition,
  isAsJudged,
} from './dispositions.js';
import { isActive, readStoredKeystones, updateLumoraKeystones } from './keystone-store.js';
import { BROKE_OFF, requestMemo } from './request-memo.js';
import { appendRevisions } from './revision-log.js';
import { buildReviewPrompt } from './revision-prompt.js';
import { type CycleOptions, createSingleRuns } from './run-alone.js';

/**
 * Must not fall below AUTO_TRIGGER_CANDIDATE_FLOOR: candidates are counted after the cut to this
 * size, so a smaller batch could never reach that floor.
 */
const REVIEW_BATCH_SIZE = 5;
const NOT_REVIEWED_AGE_DAYS = 7;
/** By itself, the cycle runs only when one of these is reached: each run costs a call to a model. */
const AUTO_TRIGGER_KEYSTONE_FLOOR = 30;
const AUTO_TRIGGER_CANDIDATE_FLOOR = 5;
const BUSY = 'another revision cycle is already in progress for this profile';

/**
 * `word` is the disposition just as the model wrote it. It is compared exactly, so "refine" in
 * lower case matches nothing and has no effect.
 */
type Judgement = Disposition & { word: string };

/**
 * REAFFIRM is left out because applyJudgements handles it in a pass of its own.
 */
const TRANSFORMATIONS = new Map<string, Applier>([
  ['REFINE', applyRefine],
  ['SUPERSEDE', applySupersede],
  ['RETIRE', applyRetire],
  ['MERGE', applyMerge],
]);

const runAlone = createSingleRuns();

/**
 * Lumora looks again at some of her older keystones. What she decides holds at once; the revision log keeps what it was,
 * and nothing is deleted.
 */
export async function runKeystoneRevisionCycle(options: CycleOptions): Promise<RevisionCycleResult> {
  const result = await runAlone(options.profileRoot, () => reviewOlderKeystones(options));
  if (result) return result;
  options.log?.(`Phase 5d-revision: skipped (${BUSY})`);
  return notRun(BUSY);
}

async function reviewOlderKeystones(options: CycleOptions): Promise<RevisionCycleResult> {
  const { profileRoot, manual = false, log = () => {} } = options;
  const now = new Date();
  const { approved } = await readStoredKeystones(profileRoot);
  const active = approved.filter(isActive);
  const batch = pickReviewCandidates(active, now);
  // Either floor is enough: 30 active with one due will run, and so will 12 active with five due,
  // but 29 active with four due will not.
  const isWorthIt =
    active.length >= AUTO_TRIGGER_KEYSTONE_FLOOR || batch.length >= AUTO_TRIGGER_CANDIDATE_FLOOR;
  if (!manual && !isWorthIt) {
    return notRun(`auto-trigger thresholds not met (active=${active.length}, candidates=${batch.length})`);
  }
  // Holds for a manual run too, which passes over the floors but cannot review an empty batch.
  if (batch.length === 0) return notRun('no candidates due for review');

  // Compares by object identity, which works because the batch holds the very objects of `active`.
  const context = active.filter((keystone) => !batch.includes(keystone));
  log(`Phase 5d-revision: reviewing ${batch.length} keystone(s) (${context.length} as context)`);
  const answer = await requestMemo(options, {
    system: buildReviewPrompt(batch, context),
    prompt: 'Review the keystones above and answer with the JSON array only.',
    feature: 'lumora-keystone-revision',
  }).catch(errorMessage);
  if (typeof answer === 'string') {
    const reason = `model call failed: ${answer}`;
    log(`Phase 5d-revision: ${reason}`);
    return notRun(reason);
  }
  if (!answer.memo) {
    log('Phase 5d-revision: empty model response — skipping');
    return notRun('empty model response');
  }
  const elements = parseModelList(answer.memo);
  if (!elements) {
    log('Phase 5d-revision: could not parse JSON array from response — skipping');
    return notRun(answer.truncated ? BROKE_OFF : 'unparseable response');
  }

  const judgements = elements.filter(isRecord).map((element) => readJudgement(element, batch));
  // The call to the model may take long, so the ids are checked against the list as it is inside
  // the edit. All of them are checked before any judgement is applied, so changes made by this
  // same answer do not make its later judgements stale.
  const { reaffirmed, applied } = await updateLumoraKeystones(profileRoot, (keystones) =>
    applyJudgements(
      keystones.approved,
      judgements.filter(({ ids }) => isAsJudged(ids, approved, keystones.approved)),
      now.toISOString(),
    ),
  );
  const entries = [...reaffirmed, ...applied];
  // The keystones hold what matters; the log only tells of it.
  await appendRevisions(profileRoot, entries).catch(() => {});
  const counts = { reviewed: batch.length, reaffirmed: reaffirmed.length, applied: applied.length };
  log(
    `Phase 5d-revision: reviewed=${counts.reviewed}, reaffirmed=${counts.reaffirmed}, applied=${counts.applied} (refine/supersede/retire/merge auto-applied)`,
  );
  return { ran: true, ...counts, entries };
}

function notRun(reason: string): RevisionCycleResult {
  return { ran: false, reason, reviewed: 0, reaffirmed: 0, applied: 0 };
}

/** Those that nobody has touched for longest. */
function pickReviewCandidates(active: LumoraKeystone[], now: Date): LumoraKeystone[] {
  // A time that cannot be read holds nothing back.
  const isRecent = (time: string) =>
    Math.abs(now.getTime() - Date.parse(time)) < NOT_REVIEWED_AGE_DAYS * DAY_MS;
  return active
    .flatMap((keystone) => {
      // Both times must be a week old. Approved 20 days ago and reviewed 3 days ago is too recent;
      // approved 20 days ago and never reviewed is due, since the approval then counts as the last
      // touch. A keystone with neither an approval nor a proposal time is not picked.
      const since = keystone.approvedAt || keystone.proposedAt;
      const lastTouch = keystone.lastReviewedAt || since;
      return since && lastTouch && !isRecent(since) && !isRecent(lastTouch) ? [{ keystone, lastTouch }] : [];
    })
    .sort((a, b) => compareTexts(a.lastTouch, b.lastTouch))
    .slice(0, REVIEW_BATCH_SIZE)
    .map(({ keystone }) => keystone);
}

/**
 * Accepts several ways of naming keystones: `indices` as a list, `index` as a number or as text
 * such as "1,4", or `id` with one or more ids split by commas. The ids count only when no number
 * leads to a keystone of the batch.
 */
function readJudgement(element: JsonRecord, batch: LumoraKeystone[]): Judgement {
  const { index, indices, id } = element;
  const references = Array.isArray(indices) ? indices : String(index ?? '').split(',');
  const numbered = hydrateIndices(references, null, batch, batch.length);
  const named = textOf(id)
    .split(',')
    .map((part) => part.trim());
  return {
    word: textOf(element.disposition),
    ids: numbered.length > 0 ? numbered : named.filter(Boolean),
    newContent: textOf(element.newContent),
    newCategory: textOf(element.newCategory),
    reason: textOf(element.reason) || null,
  };
}

/**
 * Goes through the judgements twice, so reaffirmations meet the keystones before any
 * transformation of the same answer, whatever order the model chose. `approved` is changed in
 * place, and only judgements that took effect leave an entry.
 */
function applyJudgements(approved: LumoraKeystone[], judgements: Judgement[], now: string) {
  const reaffirmed: KeystoneRevisionEntry[] = [];
  const applied: KeystoneRevisionEntry[] = [];
  for (const judgement of judgements) {
    const entry = judgement.word === 'REAFFIRM' && applyReaffirm(approved, judgement, now);
    if (entry) reaffirmed.push(entry);
  }
  for (const judgement of judgements) {
    // Of two successors, the history could name only one.
    if (isReplacing(judgement) && judgement.ids.some((id) => isReplaced(approved, id))) continue;
    // An unknown word finds no applier here, and neither does REAFFIRM, so nothing is applied a
    // second time.
    const entry = TRANSFORMATIONS.get(judgement.word)?.(approved, judgement, now);
    if (entry) applied.push(entry);
  }
  return { reaffirmed, applied };
}

/**
 * REFINE and RETIRE name no successor, so an earlier replacement does not stop them here.
 */
function isReplacing({ word }: Judgement): boolean {
  return word === 'SUPERSEDE' || word === 'MERGE';
}

/**
 * Reads the status afresh each time, so it sees what earlier judgements in the same loop have set.
 * An id that is not in the list counts as not replaced.
 */
function isReplaced(approved: LumoraKeystone[], id: string): boolean {
  const status = approved.find((keystone) => keystone.id === id)?.status;
  return status === 'superseded' || status === 'merged';
}
