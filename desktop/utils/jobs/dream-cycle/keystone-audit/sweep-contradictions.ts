/*
 * Sweeps the user's recent statements against the approved keystones and files what contradicts
 * them as revision proposals. Three cheap checks come first: the interval, whether there are
 * keystones, and whether there are new statements. Then each batch costs one model call, and its
 * findings go to the desk before the next is asked. The time of the sweep is stored only when no
 * call failed, because the next sweep reads statements from that time on.
 */
import { systemClock } from '#base/clock/clock.js';
import { filterInSlices } from '#base/processes/work-slices.js';
import { DAY_MS } from '#shared/values/durations.js';
import { isNewSince, toPastTime } from '#shared/values/recorded-times.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { newestFirst, type StoredEntry, timeOf } from '#store/records/memory-entry.js';
import { requestMemo } from '../../../assistant/lumora-identity/request-memo.js';
import { lastScanOf } from '../../../system/profiles/last-scan.js';
import type { DreamRun, DreamServices } from '../dream-run.js';
import { type RevisionDesk, readStatement } from './audit-context.js';
import {
  buildSweepPrompt,
  MAX_SWEEP_STATEMENTS,
  parseSweepFindings,
  prepareSweepBatches,
  type SweepInputs,
} from './contradiction-sweep.js';
import type { Statement } from './truth-inputs.js';

type Services = Pick<DreamServices, 'activeProfileId' | 'settingsManager'>;

const INTERVAL_DAYS = 7;
const FIRST_WINDOW_DAYS = 14;
/** After a long time without a sweep, the oldest statements would cost more than they tell. */
const MAX_STATEMENTS = 5 * MAX_SWEEP_STATEMENTS;

/** Once a week: compares what the user has said since with what is held to be true of them. */
export async function sweepContradictions(
  run: DreamRun,
  desk: RevisionDesk,
  { settingsManager, activeProfileId }: Services,
): Promise<void> {
  const { log, memories } = run;
  // Taken once at the start and stored as the time of the sweep. What the user says while the
  // calls run is later than that, so the next sweep still sees it.
  const nowMs = Date.now();
  const settings = settingsManager.getSettings();
  const last = lastScanOf(activeProfileId, settings.lastKeystoneAuditAt ?? null, settings.keystoneAudits);
  const lastMs = toPastTime(last, systemClock);
  // Without a usable last time, 0 stands in and the days since 1970 pass the interval. With a
  // sweep 6.5 days ago, 6.5 < 7 and the run stops here.
  const days = (nowMs - (lastMs ?? 0)) / DAY_MS;
  if (days < INTERVAL_DAYS) {
    log(`Phase 6a: skipped (last sweep ${days.toFixed(1)}d ago, interval ${INTERVAL_DAYS}d)`);
    return;
  }
  // Nothing is stored here, so the first run that has an approved keystone sweeps at once.
  if (desk.approved.length === 0) {
    log('Phase 6a: skipped (no approved keystones)');
    return;
  }
  const statements = await findStatements(memories, lastMs ?? nowMs - FIRST_WINDOW_DAYS * DAY_MS);
  if (statements.length === 0) {
    log('Phase 6a: skipped (no new user statements since last sweep)');
    // This counts as a sweep although no model was asked: the next look is a full interval away.
    await rememberSweep();
    return;
  }
  const batches = prepareSweepBatches(desk.approved, statements);
  // A keystone appears in one batch for each group of statements, so the set keeps it from being
  // counted twice.
  const keystoneCount = new Set(batches.flatMap(({ activeKeystones }) => activeKeystones)).size;
  log(`Phase 6a: sweeping ${statements.length} user statements against ${keystoneCount} keystones`);
  // The desk may hold proposals filed before this sweep, so only the difference is reported at the
  // end.
  const filedBefore = desk.countFiled();
  let suppressed = 0;
  for (const batch of batches) {
    // Null means that the call failed. An empty list is truthy, so a batch without findings goes
    // on to the next.
    const found = await askForContradictions(batch);
    // What is filed by now stays; the next run asks for all of it again.
    if (!found) return;
    suppressed += await desk.file(found, batch.userStatements, 'contradiction-sweep');
  }
  const note = suppressed > 0 ? ` (${suppressed} suppressed: already pending or recently denied)` : '';
  log(`Phase 6a: ${desk.countFiled() - filedBefore} revision proposal(s) filed${note}`);
  await rememberSweep();

  async function askForContradictions({ activeKeystones, userStatements }: SweepInputs) {
    const { system, user } = buildSweepPrompt(activeKeystones, userStatements);
    const question = { system, prompt: user, feature: 'keystone-audit-sweep' };
    // A failure becomes its message, so a string here means an error and an object means an
    // answer.
    const answer = await requestMemo(run, question).catch(errorMessage);
    if (typeof answer === 'string' || !answer.memo) {
      const reason = typeof answer === 'string' ? answer : 'no text';
      log(`Phase 6a: sweep model call failed (${reason}) — sweep not recorded, will retry next run`);
      return null;
    }
    const { findings, dropped, parseFailed } = parseSweepFindings(answer.memo, activeKeystones);
    // Unlike a failed call, this doesn't stop the sweep: the batch counts as one without findings.
    if (parseFailed) log('Phase 6a: sweep response was not parseable JSON — no findings recorded');
    if (dropped > 0) log(`Phase 6a: ${dropped} malformed/duplicate/overflow finding(s) dropped`);
    return findings;
  }

  async function rememberSweep(): Promise<void> {
    const time = new Date(nowMs).toISOString();
    try {
      // The times of other profiles are spread back in, since the new value replaces the whole
      // record.
      await settingsManager.changeSettings(({ keystoneAudits }) => ({
        lastKeystoneAuditAt: time,
        keystoneAudits: { ...keystoneAudits, [activeProfileId]: time },
      }));
    } catch {
      // The next run sweeps the same statements again, and what it finds is known by then.
    }
  }
}

async function findStatements(memories: readonly StoredEntry[], sinceMs: number): Promise<Statement[]> {
  const nowMs = Date.now();
  // Here readStatement serves only as a test. It runs again below for its value, after sorting and
  // cutting, which need the stored entries.
  const recent = await filterInSlices(
    memories,
    (entry) => isNewSince(timeOf(entry), sinceMs, nowMs) && readStatement(entry),
  );
  return newestFirst(recent)
    .slice(0, MAX_STATEMENTS)
    .flatMap((entry) => readStatement(entry) ?? []);
}
