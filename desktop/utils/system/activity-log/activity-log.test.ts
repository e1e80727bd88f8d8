/*
 * Runs the activity log against real files in a temporary folder and checks defaults, hidden
 * secrets, damaged lines, order, filters, pruning and failures. A new log is created before every
 * test, so its count of appends starts at zero, which the pruning test relies on.
 */
import { appendFile, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createActivityLog } from './activity-log.js';

const HOUR_MS = 60 * 60 * 1000;

let profileDir: string;
let file: string;
let log: ReturnType<typeof createActivityLog>;

beforeEach(async () => {
  // The `profile` folder itself does not exist yet, so the first append has to cope with that.
  // Cleaning up removes its parent, the folder that `mkdtemp` made.
  profileDir = join(await mkdtemp(join(tmpdir(), 'activity-')), 'profile');
  file = join(profileDir, 'agent-activity.jsonl');
  log = createActivityLog({ getProfileDir: () => profileDir });
});
afterEach(() => rm(join(profileDir, '..'), { recursive: true }));

const hoursAgo = (hours: number) => new Date(Date.now() - hours * HOUR_MS).toISOString();
const lines = async () => (await readFile(file, 'utf8')).split('\n').filter(Boolean);

test('entries are stored whole, without secrets and without values of a wrong type', async () => {
  await log.logActivity({
    path: '/api/search',
    statusCode: '200',
    query: { q: 'bees', token: 'abc', api_key: 'xyz' },
  });
  expect(await log.listActivity()).toEqual([
    {
      timestamp: expect.any(String),
      actor: 'unknown',
      source: 'unknown',
      clientId: null,
      method: '',
      path: '/api/search',
      query: { q: 'bees', token: '[hidden]', api_key: '[hidden]' },
      statusCode: null,
      latencyMs: null,
    },
  ]);
});

test('a line cut short by a crash costs no later entry', async () => {
  await log.logActivity({ actor: 'first' });
  // The fragment has no line break at its end, so the next append must not simply continue that
  // line.
  await appendFile(file, '{"actor":"cut sh');
  await log.logActivity({ actor: 'last' });
  // Sorted by name, because both entries may carry the same millisecond.
  expect((await log.listActivity()).map(({ actor }) => actor).sort()).toEqual(['first', 'last']);
});

test('the newest come first, filtered and counted', async () => {
  await log.logActivity({ actor: 'a', clientId: 'desk', timestamp: hoursAgo(30) });
  await log.logActivity({ actor: 'b', timestamp: 'no time' });
  await log.logActivity({ actor: 'a', clientId: 'desk', timestamp: hoursAgo(1) });
  await log.logActivity({ actor: '__proto__', timestamp: hoursAgo(2) });
  const actors = async (filter: object) => (await log.listActivity(filter)).map(({ actor }) => actor);
  expect(await actors({})).toEqual(['a', '__proto__', 'a', 'b']);
  // A negative limit falls back to the default instead of cutting entries off. The entries of one
  // and two hours ago are within the three hours; the one without a time counts as oldest.
  expect(await actors({ since: hoursAgo(3), limit: -1 })).toEqual(['a', '__proto__']);
  // `yesterday` is no readable time and sets no lower bound. Two entries match `desk`, and the
  // limit leaves the newer.
  expect(await actors({ since: 'yesterday', clientId: 'desk', limit: 1 })).toEqual(['a']);

  const summary = await log.summarizeActivity();
  expect(summary).toMatchObject({ total: 4, last24hCount: 2, byClientLast24h: { desk: 1 } });
  // Compared as pairs, because `__proto__` written in an object literal would set the prototype
  // instead of naming a property.
  expect(Object.entries(summary.byActorLast24h)).toEqual([
    ['a', 1],
    ['__proto__', 1],
  ]);
});

test('every fiftieth entry clears away what is old, damaged or too much', async () => {
  await log.logActivity({ actor: 'kept' });
  const recent = JSON.stringify({ actor: 'recent', timestamp: hoursAgo(1) });
  const old = JSON.stringify({ actor: 'old', timestamp: hoursAgo(32 * 24) });
  const yesterday = JSON.stringify({ actor: 'recent', timestamp: hoursAgo(24) });
  // This replaces the first entry, but the log has still counted one append. The file now has 3 +
  // 5029 = 5032 lines.
  await writeFile(file, [old, 'damaged', yesterday, ...Array(5029).fill(recent), ''].join('\n'));
  for (let count = 2; count < 50; count += 1) await log.logActivity({ actor: 'new' });
  // Appends 2 to 49 add 48 lines, and 5032 + 48 = 5080 shows that nothing has been pruned yet.
  expect(await lines()).toHaveLength(5080);
  await log.logActivity({ actor: 'fiftieth' });
  const kept = await lines();
  // The fiftieth append makes 5081 lines. Without the old and the damaged one 5079 remain, of
  // which the last 5000 stay.
  expect(kept).toHaveLength(5000);
  expect(kept.at(-1)).toContain('fiftieth');
  expect(kept.join('')).not.toContain('old');
});

test('a start with a clock that is a year ahead costs no entry', async () => {
  await log.logActivity({ timestamp: hoursAgo(366 * 24) });
  await log.logActivity({ timestamp: hoursAgo(365 * 24) });
  await log.logActivity({});
  await log.pruneLog();
  // Two entries are far older than 30 days by the present clock and must stay nevertheless, so age
  // cannot be measured from that clock alone.
  expect(await lines()).toHaveLength(3);
});

test('a log that cannot be reached disturbs nobody', async () => {
  const lost = createActivityLog({
    getProfileDir: () => {
      throw new Error('No profile');
    },
  });
  await lost.logActivity({ actor: 'a' });
  expect([await lost.listActivity(), await lost.clearActivity()]).toEqual([[], false]);
  // Nothing was logged here, so clearing a file that does not exist also counts as success.
  expect(await log.clearActivity()).toBe(true);
});
