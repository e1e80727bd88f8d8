import type { QueuedGroups } from '#shared/memory/consolidation.js';
import { sendJson } from '../server/api.js';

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

/** Has chosen groups of memories summed up by hand, one after the other. */
export function queueDigest(groupKeys: readonly string[], options: DigestOptions): Promise<QueuedGroups> {
  return sendJson('POST', '/api/jobs/consolidation/queue', { groupKeys, ...options, ...ALONE });
}
