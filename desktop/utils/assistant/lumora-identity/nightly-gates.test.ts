/*
 * Checks that the nightly audit and the revision cycle stop at their gates and give the right
 * reason. Each test writes real JSON files into a temporary profile folder, which is removed
 * afterwards, and runs the cycle without `manual`.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { DAY_MS } from '#shared/values/durations.js';
import { runPairwiseAudit } from './lumora-keystone-pairwise-merge.js';
import { runKeystoneRevisionCycle } from './lumora-keystone-revision.js';

let profileRoot: string;
/**
 * If a gate let the revision cycle through, this error would come back as "model call failed" and
 * the expected reason would not match.
 */
const writeMemo = () => Promise.reject(new Error('Nothing is worth a call'));
beforeEach(async () => {
  profileRoot = await mkdtemp(join(tmpdir(), 'nightly-'));
});
afterEach(() => rm(profileRoot, { recursive: true }));

const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS).toISOString();

async function write(name: string, content: object) {
  await mkdir(join(profileRoot, 'memories/Lumora'), { recursive: true });
  await writeFile(join(profileRoot, 'memories/Lumora', name), JSON.stringify(content));
}

/**
 * Without a status, each record counts as active. Approval 30 days ago lies beyond the 7 days that
 * protect a keystone from review; 1 day ago lies within them.
 */
const writeKeystones = (count: number, dueCount: number) =>
  write('keystones.json', {
    approved: Array.from({ length: count }, (_, place) => ({
      id: `k${place}`,
      content: 'x',
      approvedAt: daysAgo(place < dueCount ? 30 : 1),
    })),
  });

// The second row is one short of both floors, 30 active and 5 due. The third reaches the first
// floor but has nothing to review.
test.each([
  [12, 3, 'auto-trigger thresholds not met (active=12, candidates=3)'],
  [29, 4, 'auto-trigger thresholds not met (active=29, candidates=4)'],
  [30, 0, 'no candidates due for review'],
])('at night, %i keystones of which %i are due get no review', async (count, dueCount, reason) => {
  await writeKeystones(count, dueCount);
  expect(await runKeystoneRevisionCycle({ profileRoot, writeMemo })).toMatchObject({ ran: false, reason });
});

// The first row has enough keystones but comes half a day early. The second is past the interval
// and stops one keystone short of the floor.
test.each([
  [6.5, 30, 'last audit was 6.5 days ago; interval is 7d'],
  [7.1, 29, 'active count 29 below audit floor 30'],
])('at night, %d days after the last one, there is no audit of %i keystones', async (days, count, reason) => {
  await writeKeystones(count, 0);
  await write('pairwise-audit-state.json', { lastPairwiseAuditAt: daysAgo(days) });
  expect(await runPairwiseAudit({ profileRoot, writeMemo })).toEqual({ ran: false, reason, mergeCount: 0 });
});
