/*
 * Runs the routing log on real files in a temporary folder, with a clock that moves only when a
 * test advances it. Decisions go in through record and come back through read, or the file itself
 * is inspected or prepared, to cover missing, torn and full files. The last test passes what was
 * read on to the summary.
 */
import { appendFile, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { createRoutingLog, FILENAME, MAX_BYTES, OUTCOME } from './routing-log.js';
import { summarizeDecisions } from './summarize-decisions.js';

const root = await mkdtemp(join(tmpdir(), 'decisions-'));
afterAll(() => rm(root, { recursive: true }));

async function createLog() {
  const dir = await mkdtemp(join(root, 'profile-'));
  const clock = createTestClock(Date.UTC(2026, 0, 1));
  const log = createRoutingLog(clock);
  log.init({ dir, debugLog: () => {} });
  return { log, clock, file: join(dir, FILENAME) };
}

const decision = { feature: 'thread-brief', outcome: OUTCOME.LOCAL };

test('tells "not configured" from "no decisions yet"', async () => {
  const log = createRoutingLog();
  expect(await log.record(decision)).toBe(false);
  expect(await log.read()).toEqual({ available: false, entries: [] });
  // The other tests write to folders of their own below root, so no log file lies here, and the
  // missing file has to read as an empty list.
  log.init({ dir: root });
  expect(await log.read()).toEqual({ available: true, entries: [] });
});

test('writes the known fields only, never what a task was about', async () => {
  const { log, file } = await createLog();
  // Kept in a variable, since TypeScript would reject the unknown prompt field in an object
  // literal passed directly.
  const withPrompt = {
    ...decision,
    model: 'a.gguf',
    durationMs: 12.6,
    inputTokens: '9' as never,
    prompt: 'secret',
  };
  expect(await log.record(withPrompt)).toBe(true);
  expect(await log.record({ ...decision, feature: '' })).toBe(false);
  // Parsing the whole file as one JSON value also proves that the decision without a feature left
  // no second line.
  expect(JSON.parse(await readFile(file, 'utf8'))).toEqual({
    at: '2026-01-01T00:00:00.000Z',
    feature: 'thread-brief',
    outcome: 'local',
    model: 'a.gguf',
    reason: null,
    durationMs: 13,
    inputTokens: null,
    contextSize: null,
  });
});

test('returns the newest decisions of the window, past a torn line', async () => {
  const { log, clock, file } = await createLog();
  for (const feature of ['a', 'b', 'c']) {
    await log.record({ ...decision, feature });
    // Leaves an unfinished line without a line break, as an interrupted write would. The next
    // decision has to start on a line of its own, or it would be lost with the torn one.
    await appendFile(file, '{"at":"20');
    await clock.advance(1000);
  }
  const read = async (query?: Parameters<typeof log.read>[0]) =>
    (await log.read(query)).entries.map((entry) => entry.feature).join('');
  expect(await read()).toBe('abc');
  expect(await read({ limit: 2 })).toBe('bc');
  // The entries lie at 0, 1000 and 2000 ms. The window includes its own start, so it holds b and
  // c, and the limit then keeps the newest.
  expect(await read({ sinceMs: Date.UTC(2026, 0, 1) + 1000, limit: 1 })).toBe('c');
  expect(await read({ sinceMs: Date.UTC(2026, 0, 1) + 1000 })).toBe('bc');
});

test.each([
  [MAX_BYTES - 1, false],
  [MAX_BYTES, true],
])('a file of %i bytes is set aside before the next line: %s', async (size, isRotated) => {
  const { log, file } = await createLog();
  // Blanks and one line break make exactly the given size and hold no entry. If the file is kept,
  // it still begins with a blank; if it was renamed, the new one begins with the decision.
  await writeFile(file, `${' '.repeat(size - 1)}\n`);
  await log.record(decision);
  expect((await readFile(file, 'utf8')).startsWith('{')).toBe(isRotated);
  expect((await log.read()).entries).toHaveLength(1);
});

test('sums up decisions by feature', async () => {
  const { log, clock } = await createLog();
  const fallback = { outcome: OUTCOME.CLOUD_FALLBACK, reason: 'EMPTY_OUTPUT' };
  await log.record({ feature: 'constructor', ...fallback });
  await clock.advance(1000);
  await log.record({ feature: 'constructor', ...fallback });
  // An unknown outcome counts as not requested. It is written last but dated a year earlier, so
  // lastAt must not move back.
  await log.record({ feature: 'constructor', outcome: 'something else', at: Date.UTC(2025, 0, 1) });
  await log.record(decision);
  expect(summarizeDecisions((await log.read()).entries)).toEqual({
    constructor: {
      local: 0,
      cloudFallback: 2,
      notRequested: 1,
      reasons: { EMPTY_OUTPUT: 2 },
      lastAt: '2026-01-01T00:00:01.000Z',
    },
    'thread-brief': {
      local: 1,
      cloudFallback: 0,
      notRequested: 0,
      reasons: {},
      lastAt: '2026-01-01T00:00:01.000Z',
    },
  });
});
