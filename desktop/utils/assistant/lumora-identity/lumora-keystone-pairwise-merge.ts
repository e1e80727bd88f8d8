/*
 * Folds active keystones that say the same thing into one, with one audit at a time for a profile.
 * An audit first passes its gates: the interval since the last one, the number of active
 * keystones, and whether any category or the whole set is fit to search. A merge finder then
 * searches within categories and, where the count allows, across them. What it finds is checked
 * again and applied inside one edit of the store, then logged. The time of the audit is written
 * last, so a run that throws earlier does not count as one.
 */
import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import type {
  KeystoneRevisionEntry,
  LumoraKeystone,
  PairwiseAuditResult,
} from '#shared/lumora/lumora-identity.js';
import { countOf } from '#shared/texts/count-of.js';
import { DAY_MS } from '#shared/values/durations.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { applyMerge, isAsJudged } from './dispositions.js';
import { CROSS_CATEGORY_MIN_ACTIVE, createMergeFinder, type Merge } from './find-merges.js';
import { groupByCategory, SOFT_CAP_ACTIVE_KEYSTONES } from './keystone-groups.js';
import { isActive, readStoredKeystones, updateLumoraKeystones } from './keystone-store.js';
import { appendRevisions } from './revision-log.js';
import { type CycleOptions, createSingleRuns } from './run-alone.js';

const INTERVAL_DAYS = 7;
/**
 * A manual run passes over this floor and the interval, but it still needs a category of three or
 * a count that allows the search across categories.
 */
const MIN_ACTIVE_TO_AUDIT = 30;
const MIN_KEYSTONES_PER_CATEGORY = 3;
/** More would be no readable list. */
const CROSS_CATEGORY_MAX_ACTIVE = 60;

/**
 * Shared by all calls in this module, since a runner made anew for each call could not know of a
 * run already under way.
 */
const runAlone = createSingleRuns();

/**
 * Lumora looks for keystones that say the same thing, and folds each such group into one. The revision cycle, which sees
 * a few at a time, would not find them.
 */
export async function runPairwiseAudit(options: CycleOptions): Promise<PairwiseAuditResult> {
  const result = await runAlone(options.profileRoot, () => auditKeystones(options));
  if (result) return result;
  options.log?.('Phase 5e: skipped (another pairwise audit is already in progress for this profile)');
  return { ran: false, reason: 'another pairwise audit is already in progress' };
}

async function auditKeystones(options: CycleOptions): Promise<PairwiseAuditResult> {
  const { profileRoot, writeMemo, manual = false, log = () => {} } = options;
  const now = new Date();
  const state = openAuditState(profileRoot);
  const { lastPairwiseAuditAt } = await state.read();
  // A missing or unreadable time gives NaN, and NaN < 7 is false, so the audit goes ahead. A time
  // in the future counts by its distance: two days ahead holds back just as two days ago does.
  const days = Math.abs(now.getTime() - Date.parse(textOf(lastPairwiseAuditAt))) / DAY_MS;
  if (!manual && days < INTERVAL_DAYS) {
    log(`Phase 5e: skipped (last audit was ${days.toFixed(1)}d ago; interval is ${INTERVAL_DAYS}d)`);
    return notRun(`last audit was ${days.toFixed(1)} days ago; interval is ${INTERVAL_DAYS}d`);
  }

  const { approved } = await readStoredKeystones(profileRoot);
  const active = approved.filter(isActive);
  if (!manual && active.length < MIN_ACTIVE_TO_AUDIT) {
    const reason = `active count ${active.length} below audit floor ${MIN_ACTIVE_TO_AUDIT}`;
    log(`Phase 5e: skipped (${reason})`);
    return notRun(reason);
  }
  // Largest categories first: sizes 2, 5 and 3 leave those of 5 and 3, in that order.
  const categories = [...groupByCategory(active)]
    .filter(([, keystones]) => keystones.length >= MIN_KEYSTONES_PER_CATEGORY)
    .sort(([, a], [, b]) => b.length - a.length);
  const isCrossable =
    active.length >= CROSS_CATEGORY_MIN_ACTIVE && active.length <= CROSS_CATEGORY_MAX_ACTIVE;
  if (categories.length === 0 && !isCrossable) {
    log(`Phase 5e: skipped (no category has ≥${MIN_KEYSTONES_PER_CATEGORY} keystones)`);
    return notRun('no category meets minimum keystones for audit');
  }
  log(
    `Phase 5e: auditing ${countOf(categories.length, 'category', 'categories')} (${active.length} active keystones, over-cap=${active.length > SOFT_CAP_ACTIVE_KEYSTONES})`,
  );

  // Taken out before any search has run, so the finder fills these same objects in place. They
  // tell something only once the searches below have been awaited.
  const { merges, calls, searchCategories, searchAcrossCategories } = createMergeFinder({
    writeMemo,
    active,
    categories,
    log,
  });
  await searchCategories();
  if (isCrossable) await searchAcrossCategories();
  // Not remembered as an audit: the next night tries again.
  if (calls.answered === 0 && calls.failure) return notRun(`model call failed: ${calls.failure}`);
  // Reached even when some calls failed, as long as one was answered. The list read before the
  // searches goes along as the one that was judged.
  const entries = merges.length > 0 ? await applyMerges(profileRoot, merges, approved, now) : [];
  // Also when nothing was found: the next nights would ask the same again.
  await state.update((stored) => ({ ...stored, lastPairwiseAuditAt: now.toISOString() }));
  if (entries.length === 0) {
    log('Phase 5e: no genuine merge candidates identified');
    return { ran: true, reason: 'no merges proposed', mergeCount: 0, entries };
  }
  log(`Phase 5e: applied ${countOf(entries.length, 'merge')} from pairwise audit`);
  return { ran: true, mergeCount: entries.length, entries };
}

/**
 * The keystones may have changed while the model was asked, so each merge is checked against the
 * list as it is inside the edit. The filter finishes before the first merge is applied: it does
 * not see what earlier merges of the same run do, and an overlap is left to applyMerge, which may
 * answer nothing. The result can therefore be shorter than `merges`, or empty.
 */
async function applyMerges(
  profileRoot: string,
  merges: Merge[],
  judged: LumoraKeystone[],
  now: Date,
): Promise<KeystoneRevisionEntry[]> {
  const entries = await updateLumoraKeystones(profileRoot, ({ approved }) =>
    merges
      .filter(({ ids }) => isAsJudged(ids, judged, approved))
      .flatMap(({ source, ...merge }) => {
        // `source` is kept out of what applyMerge receives and put on the entry afterwards.
        const entry = applyMerge(approved, merge, now.toISOString());
        return entry ? [{ ...entry, source } as KeystoneRevisionEntry] : [];
      }),
  );
  await appendRevisions(profileRoot, entries);
  return entries;
}

function openAuditState(profileRoot: string) {
  return createJsonFile({
    path: join(profileRoot, 'memories', 'Lumora', 'pairwise-audit-state.json'),
    parse: recordOf,
    empty: (): JsonRecord => ({}),
  });
}

function notRun(reason: string): PairwiseAuditResult {
  return { ran: false, reason, mergeCount: 0 };
}
