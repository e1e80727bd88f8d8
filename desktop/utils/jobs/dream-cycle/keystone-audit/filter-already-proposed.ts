import { dayOf, localDay } from '#shared/values/local-day.js';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { isRecentDenial } from '../../../knowledge/keystones/review-keystones.js';
import type { SweepFinding } from './contradiction-sweep.js';

/**
 * Leaves out the findings about a keystone whose replacement waits for the user, or was declined lately. Only what the
 * user has said since then counts: a later move must not be lost because an earlier one was never reviewed.
 */
export function filterAlreadyProposed<Finding extends Pick<SweepFinding, 'keystone' | 'evidence'>>(
  findings: readonly Finding[],
  pending: unknown,
  deniedRevisions: unknown,
  nowMs = Date.now(),
): Finding[] {
  const waiting = listOf(pending).map(recordOf);
  const denied = listOf(deniedRevisions)
    .map(recordOf)
    .filter(({ deletedAt }) => isRecentDenial({ deletedAt: textOf(deletedAt) }, nowMs));
  const today = localDay(nowMs);
  return findings.filter(({ keystone, evidence }) => {
    // Models make up dates as well.
    const saidOn = evidence.date && evidence.date <= today ? evidence.date : '';
    return [...waiting, ...denied].every(
      (revision) => revision.supersedes !== keystone.id || saidOn > lastHeardOn(revision),
    );
  });
}

/** The day up to which the revision knows what the user has said. Where it is unknown, nothing is later. */
function lastHeardOn({ deletedAt, evidence, createdAt }: JsonRecord): string {
  return dayOf(deletedAt) || dayOf(recordOf(evidence).date) || dayOf(createdAt) || '9999';
}
