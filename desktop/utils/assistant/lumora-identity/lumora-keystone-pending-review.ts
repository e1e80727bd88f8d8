/*
 * Lets a model, speaking as Lumora, decide on the oldest pending proposals and carries out its
 * decisions. The batch and the active keystones are numbered in the prompt, the answer is turned
 * back from numbers into ids, and the ids are applied to the store as it is by then. Proposals
 * that wait for the user's word are not among those read here. Until that edit nothing is written,
 * so a failed call or an unusable answer leaves the queue as it was.
 */
import { compareTexts } from '#base/text/compare-texts.js';
import type { KeystoneRevisionEntry, PendingReviewResult } from '#shared/lumora/lumora-identity.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { NO_LIST, parseModelList } from '../../models/model-output/parse-model-list.js';
import { isActive, readStoredKeystones, updateLumoraKeystones } from './keystone-store.js';
import { hydrateDispositions } from './pending-answer.js';
import { applyPendingDispositions } from './pending-dispositions.js';
import { buildPendingReviewPrompt } from './pending-review-prompt.js';
import { BROKE_OFF, requestMemo } from './request-memo.js';
import { appendRevisions } from './revision-log.js';
import { type CycleOptions, createSingleRuns } from './run-alone.js';

const MAX_PENDING_PER_RUN = 10;

type ReviewOptions = CycleOptions & {
  /** How many proposals at most; the rest waits for the next review. */
  maxPerRun?: number;
};

const runAlone = createSingleRuns();

/** Lumora clears the queue of what was proposed about her, the oldest first. */
export async function runPendingReview(options: ReviewOptions): Promise<PendingReviewResult> {
  const result = await runAlone(options.profileRoot, () => reviewProposals(options));
  return result ?? { ran: false, reason: 'another pending review is already in progress' };
}

async function reviewProposals(options: ReviewOptions): Promise<PendingReviewResult> {
  const { profileRoot, maxPerRun = MAX_PENDING_PER_RUN, log = () => {} } = options;
  const { approved, pending } = await readStoredKeystones(profileRoot);
  if (pending.length === 0) {
    log('Phase 5g: no pending proposals — nothing to review');
    return { ran: false, reason: 'no pending proposals', reviewed: 0 };
  }
  const active = approved.filter(isActive);
  // ISO times sort correctly as text, and a proposal without a time compares as an empty text. A
  // `maxPerRun` below 1, such as 0, falls back to 10 rather than giving an empty batch.
  const batch = pending
    .toSorted((a, b) => compareTexts(a.proposedAt ?? '', b.proposedAt ?? ''))
    .slice(0, maxPerRun >= 1 ? maxPerRun : MAX_PENDING_PER_RUN);
  log(
    `Phase 5g: Lumora reviewing ${batch.length} of ${pending.length} pending proposal(s) against ${active.length} active keystones`,
  );

  // A failed call is turned into its message, so a string here means failure and an object means
  // an answer.
  const answer = await requestMemo(options, {
    system: buildPendingReviewPrompt(batch, active),
    prompt: 'Review the pending proposals above and answer with the JSON array only.',
    feature: 'lumora-pending-review',
    targetGenus: 'lumora',
  }).catch(errorMessage);
  if (typeof answer === 'string') {
    log(`Phase 5g: model call failed (${answer}) — leaving queue untouched`);
    return { ran: false, reason: `model call failed: ${answer}`, reviewed: 0 };
  }
  const { memo, model, truncated } = answer;
  const elements = parseModelList(memo);
  // Must get the same `batch` and `active`, in the same order, as the prompt: P2 and A3 are
  // nothing but places in these lists.
  const dispositions = hydrateDispositions(elements ?? [], batch, active);
  const reviewed = batch.length;
  // Without a usable decision, an answer that broke off or holds no list counts as not run. A
  // readable list counts as a run that skipped everything: `[]` for 4 proposals gives reviewed 4
  // and skipped 4.
  if (dispositions.length === 0) {
    log('Phase 5g: no valid dispositions returned — leaving queue untouched');
    if (truncated) return { ran: false, reason: BROKE_OFF, reviewed: 0 };
    if (!elements) return { ran: false, reason: NO_LIST, reviewed: 0 };
    return { ran: true, reviewed, approved: 0, merged: 0, denied: 0, skipped: reviewed, entries: [], model };
  }

  const now = new Date().toISOString();
  // The order of the two properties matters: `remaining` is counted after the decisions have taken
  // proposals out of the queue. It also includes those that wait for the user.
  const { entries, remaining } = await updateLumoraKeystones(profileRoot, (keystones) => ({
    entries: applyPendingDispositions(keystones, dispositions, now, 'pending-review'),
    remaining: keystones.pending.length,
  }));
  await appendRevisions(profileRoot, entries);
  // Here `skipped` counts decisions that had no effect, for instance because the proposal was gone
  // by then. With a batch of 10, 8 decisions and 7 entries it is 1.
  const counts = {
    approved: countOf(entries, 'pending-approve'),
    merged: countOf(entries, 'pending-merge'),
    denied: countOf(entries, 'pending-deny'),
    skipped: dispositions.length - entries.length,
  };
  log(
    `Phase 5g: approved ${counts.approved}, merged ${counts.merged}, denied ${counts.denied}, skipped ${counts.skipped} (${remaining} still pending)`,
  );
  return { ran: true, reviewed, ...counts, remaining, entries, model };
}

function countOf(entries: KeystoneRevisionEntry[], type: KeystoneRevisionEntry['type']): number {
  return entries.filter((entry) => entry.type === type).length;
}
