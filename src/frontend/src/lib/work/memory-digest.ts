import type { PendingGroups, QueuedGroups } from '#shared/memory/consolidation.js';
import { getJson, sendJson } from '../server/api.js';

type DigestOptions = {
  olderThanDays?: number;
  newerThanDays?: number;
  maxItemsPerGroup?: number;
  processAllGroups?: true;
};

/** A night's work goes on to set memories aside. Whoever has them summed up by hand has not asked for that. */
const ALONE = { withDreamCycle: false };

/** What starts a digest by hand, and nothing after it. */
export function digestJob(options: DigestOptions) {
  return { type: 'consolidation-write', options: { ...options, ...ALONE } };
}

/** The memories of this age that no memo sums up yet, and how many requests that would take. */
export function findPending({
  olderThanDays,
  newerThanDays,
}: Pick<DigestOptions, 'olderThanDays' | 'newerThanDays'>): Promise<PendingGroups> {
  const query = new URLSearchParams({ olderThanDays: String(olderThanDays) });
  if (newerThanDays) query.set('newerThanDays', String(newerThanDays));
  return getJson(`/api/jobs/consolidation/pending?${query}`);
}

/** Has chosen groups of memories summed up by hand, one after the other. */
export function queueDigest(groupKeys: readonly string[], options: DigestOptions): Promise<QueuedGroups> {
  return sendJson('POST', '/api/jobs/consolidation/queue', { groupKeys, ...options, ...ALONE });
}
