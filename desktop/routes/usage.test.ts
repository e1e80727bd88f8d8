/*
 * Tests the usage routes against a real ledger in a temporary folder. Four entries are recorded at
 * the top by moving a test clock forward, which then stays at 2026-05-12T03:00Z, noon in Tokyo.
 * The tests read this shared ledger, so the one that clears it has to come after them. The last
 * test builds routes without a ledger.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { startTestServer } from '../server/test-server.js';
import { createUsageLog } from '../utils/models/usage-log/usage-log.js';
import { createUsageRoutes } from './usage.js';

// Nine hours ahead of UTC, so that the day begins on the one before.
vi.stubEnv('TZ', 'Asia/Tokyo');
const profileDir = await mkdtemp(join(tmpdir(), 'usage-routes-'));
afterAll(() => rm(profileDir, { recursive: true }));
const debugLog = () => {};
const clock = createTestClock(Date.UTC(2026, 3, 1));
const usageLog = createUsageLog({ debugLog, getProfileDir: () => profileDir, clock });
const api = await startTestServer(createUsageRoutes({ debugLog, usageLog, clock }));

const HOUR_MS = 60 * 60 * 1000;
// Hours count from the entry before. The times are 1 April 00:00, 7 May 00:00, 11 May 12:00 and 12
// May 03:00, all in UTC.
for (const [feature, hoursLater] of [
  ['long ago', 0],
  ['last week', 24 * 36],
  ['yesterday', 24 * 4 + 12],
  ['today', 15],
] as const) {
  await clock.advance(hoursLater * HOUR_MS);
  await usageLog.recordUsage({ provider: 'openai', model: 'gpt-5', feature });
}

// Today begins at midnight in Tokyo, 15:00 UTC on the 11th, three hours after the entry of
// yesterday. An unknown period such as 90d has no start and covers all four.
test.each([
  ['?period=TODAY', 'today', '2026-05-11T15:00:00.000Z', 1],
  ['?period=7d', '7d', '2026-05-05T03:00:00.000Z', 3],
  ['', '30d', '2026-04-12T03:00:00.000Z', 3],
  ['?period=all', 'all', null, 4],
  ['?period=90d', '90d', null, 4],
])('the summary of "%s" covers its window', async (query, period, since, totalCalls) => {
  const { body } = await api.get(`/usage/summary${query}`);
  expect(body).toMatchObject({ period, since, until: null, totalCalls });
});

test('the days of the window are told apart, the oldest first', async () => {
  const { byDay } = (await api.get('/usage/summary?period=7d')).body;
  expect(byDay).toMatchObject([
    { day: '2026-05-07' },
    { day: '2026-05-11' },
    { day: '2026-05-12', calls: 1 },
  ]);
});

// A limit of -3 is raised to 1, and one that is no number falls back to the default, which is more
// than the four entries.
test.each([
  ['', 4],
  ['?limit=2', 2],
  ['?limit=-3', 1],
  ['?limit=none', 4],
  ['?feature=today', 1],
  ['?provider=xai', 0],
  ['?since=2026-05-12', 1],
])('lists the entries of "%s", newest first', async (query, count) => {
  const { entries } = (await api.get(`/usage/list${query}`)).body;
  expect(entries).toHaveLength(count);
  if (count > 0) expect(entries[0].feature).toBe('today');
});

test('names the files, and clears them', async () => {
  const { body } = await api.get('/usage/files');
  expect(body.logsDir).toBe(join(profileDir, 'usage-logs'));
  expect(body.files.map((file: { yearMonth: string }) => file.yearMonth)).toEqual(['2026-05', '2026-04']);
  // One file for each month with entries: April and May.
  expect(await api.post('/usage/clear')).toEqual({ status: 200, body: { removed: 2 } });
  expect((await api.get('/usage/summary?period=all')).body.totalCalls).toBe(0);
});

test('without a ledger there is nothing to show', async () => {
  const bare = await startTestServer(createUsageRoutes({ debugLog }));
  expect((await bare.get('/usage/list')).body).toEqual({ entries: [] });
  // The period is all, although the default with a ledger is 30d.
  expect((await bare.get('/usage/summary')).body).toMatchObject({
    totalCalls: 0,
    period: 'all',
    byModel: [],
  });
  expect((await bare.get('/usage/files')).body).toEqual({ files: [], logsDir: null });
  expect((await bare.post('/usage/clear')).body).toEqual({ removed: 0 });
});
