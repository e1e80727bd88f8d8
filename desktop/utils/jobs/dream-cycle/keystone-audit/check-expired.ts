/*
 * Finds claims whose review date has passed, asks a model whether the user's recent words
 * contradict them, and hands a contradicted one to the desk as a proposed revision. The due ones
 * come from the desk's approved list; those checked lately are set aside, and a few of the rest go
 * one by one through search, prompt, model and verdict. The check times are kept in the settings,
 * so that the wait between checks holds from one run to the next. A failing check is logged and
 * does not stop the others.
 */
import type { Keystone } from '#shared/memory/keystones.js';
import { cutText } from '#shared/texts/cut-text.js';
import { DAY_MS } from '#shared/values/durations.js';
import { localDay } from '#shared/values/local-day.js';
import { isRecent } from '#shared/values/recorded-times.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { type StoredEntry, timeOf } from '#store/records/memory-entry.js';
import { requestMemo } from '../../../assistant/lumora-identity/request-memo.js';
import type { DreamRun, DreamServices } from '../dream-run.js';
import { type RevisionDesk, readStatement } from './audit-context.js';
import {
  buildCheckinPrompt,
  MAX_CHECKINS_PER_RUN,
  parseCheckinVerdict,
  selectExpiringKeystones,
} from './expiry-checkin.js';
import type { Statement } from './truth-inputs.js';

type Services = Pick<DreamServices, 'memoryManager' | 'settingsManager'>;

const EVIDENCE_DAYS = 60;
const MAX_EVIDENCE = 6;
/** A keystone stays due until the user has looked at it. Asking a model every night would tell nothing new. */
const DAYS_BETWEEN_CHECKINS = 30;

/** Looks for news of keystones whose review date has passed. Answers how many the user should look at, if any is new. */
export async function checkExpiredKeystones(
  run: DreamRun,
  desk: RevisionDesk,
  { memoryManager, settingsManager }: Services,
): Promise<{ checkinsDue: number; hasNewCheckins: boolean }> {
  const { log } = run;
  const nowMs = Date.now();
  // No limit here, because the number reported covers everything due and the cap comes later: with
  // four due, three are checked and `checkinsDue` is still 4.
  const due = selectExpiringKeystones(desk.approved, localDay(nowMs), { limit: Number.POSITIVE_INFINITY });
  const lastCheckins = Object.entries(settingsManager.getSettings().keystoneCheckins ?? {});
  // Older check times drop out here. As the map built from the rest is what gets saved, outdated
  // entries do not pile up in the settings.
  const recent = lastCheckins.filter(([, time]) =>
    isRecent(Date.parse(time), DAYS_BETWEEN_CHECKINS * DAY_MS, nowMs),
  );
  const checked = new Map(recent);
  // The filter must precede the cut. Otherwise the longest overdue, already checked, would take
  // the places night after night.
  const chosen = due.filter(({ id }) => !checked.has(id)).slice(0, MAX_CHECKINS_PER_RUN);
  for (const keystone of chosen) {
    try {
      await check(keystone);
      // Reached only if the check did not throw, so a keystone whose model call failed can be
      // chosen again in the next run.
      checked.set(keystone.id, new Date(nowMs).toISOString());
    } catch (error) {
      log(`Phase 6b check-in error (non-fatal): ${errorMessage(error)}`);
    }
  }
  if (chosen.length > 0) {
    // Without it, the next run asks about them again. What this one has filed must be told all the same.
    await settingsManager
      .changeSettings(() => ({ keystoneCheckins: Object.fromEntries(checked) }))
      .catch(run.noteFailure);
  }
  return { checkinsDue: due.length, hasNewCheckins: chosen.length > 0 };

  async function check(keystone: Keystone): Promise<void> {
    const name = `"${cutText(keystone.content, 60)}…"`;
    const evidence = await findEvidence(keystone);
    if (evidence.length === 0) {
      log(`Phase 6b: ${name} past stale_after — no recent evidence; awaiting user check-in`);
      return;
    }
    const { system, user } = buildCheckinPrompt(keystone, evidence);
    const { memo } = await requestMemo(run, { system, prompt: user, feature: 'keystone-expiry-checkin' });
    const { verdict, revisedClaim, evidence: receipt } = parseCheckinVerdict(memo);
    if (verdict !== 'contradicted' || !revisedClaim) {
      log(`Phase 6b: ${name} — verdict ${verdict}; awaiting user check-in`);
      return;
    }
    // `file` answers how many were suppressed, and 0 does not mean filed: a source deleted
    // meanwhile or a failed post gives 0 too. Comparing the count before and after tells the
    // difference.
    const filedBefore = desk.countFiled();
    const finding = { keystone, revisedClaim, evidence: receipt };
    const suppressed = await desk.file([finding], evidence, 'expiry-check');
    if (suppressed > 0) {
      log(
        `Phase 6b: contradiction finding suppressed for ${keystone.id} (already pending or recently denied)`,
      );
    } else if (desk.countFiled() > filedBefore) {
      log(`Phase 6b: contradiction proposal filed for expired keystone (${keystone.id})`);
    }
  }

  async function findEvidence({ content }: Keystone): Promise<Statement[]> {
    const query = cutText(content, 200);
    // Falls back from hybrid to plain search and then to no hits, which `check` treats as missing
    // evidence without asking the model.
    const hits: StoredEntry[] = await memoryManager
      .hybridSearch(query, { max: 8 })
      .catch(() => memoryManager.search(query, { max: 8 }))
      .catch(() => []);
    return hits
      .filter((hit) => timeOf(hit) >= nowMs - EVIDENCE_DAYS * DAY_MS)
      .flatMap((hit) => readStatement(hit) ?? [])
      .slice(0, MAX_EVIDENCE);
  }
}
