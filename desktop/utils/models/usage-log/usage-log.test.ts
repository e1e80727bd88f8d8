/*
 * Exercises the usage ledger against real files, from the call that records an entry to the lists
 * and sums read back. Each test creates its own log in a fresh profile folder below one temporary
 * root, so no entries are shared between tests. Time comes from a test clock that the tests
 * advance by hand, which makes timestamps, month files and retries predictable. Expected costs are
 * worked out from prices per million tokens.
 */
import { appendFile, mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { fillDisk } from '../../../testing/fill-disk.js';
import { logApiUsage } from './log-api-usage.js';
import { runStartedBy } from './started-by-hand.js';
import { createUsageLog } from './usage-log.js';

const root = await mkdtemp(join(tmpdir(), 'usage-'));
afterAll(() => rm(root, { recursive: true }));

/**
 * Month 3 is April, so the default start is one minute before a new month in UTC. Advancing the
 * clock by 60 seconds or more moves later entries into the May file.
 */
async function createLog(startMs = Date.UTC(2026, 3, 30, 23, 59)) {
  const profileDir = await mkdtemp(join(root, 'profile-'));
  const clock = createTestClock(startMs);
  const log = createUsageLog({ debugLog: () => {}, getProfileDir: () => profileDir, clock });
  return { log, clock, dir: join(profileDir, 'usage-logs') };
}

const call = { provider: 'anthropic', model: 'claude-sonnet-4-6' };

test('a call is kept with its counts, prices and cost, also under the names of a provider report', async () => {
  const { log, dir } = await createLog();
  const usage = {
    input_tokens: 10_000,
    output_tokens: 2000,
    cache_read_input_tokens: 100_000,
    cache_creation_input_tokens: 20_000,
  };
  expect(await log.recordUsage({ ...call, feature: 'chat-stream', usage })).toBe(true);
  const [entry] = await log.listEntries();
  expect(entry).toMatchObject({
    timestamp: '2026-04-30T23:59:00.000Z',
    feature: 'chat-stream',
    route: null,
    usage: { inputTokens: 10_000, cacheReadTokens: 100_000, cacheCreationTokens: 20_000, resourceCount: 0 },
    pricing: { inputPerM: 3, tier: 'base' },
    priceMissing: false,
  });
  // 10,000 input tokens at 3 per million make 0.03, 2000 output at 15 make 0.03, 100,000 cache
  // reads at 0.30 make 0.03 and 20,000 cache writes at 6 make 0.12: together 0.21.
  expect(entry?.cost).toBeCloseTo(0.21, 10);
  // What is read back is exactly what was stored.
  expect(`${JSON.stringify(entry)}\n`).toBe(await readFile(join(dir, '2026-04.jsonl'), 'utf8'));
});

/**
 * Of a prompt of 130,000 tokens, these two counts leave 10,000 that neither came from the cache
 * nor went into it.
 */
const promptOf130k = { cached_tokens: 100_000, cache_write_tokens: 20_000 };

// Each row describes the same amount of work, 130,000 prompt tokens and 2000 output tokens, in the
// shape of one provider. The cost is written as a sum of its parts. For xAI the output is 132,000
// - 130,000 = 2000 although only 500 are called completion; for Google it is 500 + 1500.
test.each<[shape: string, provider: string, model: string, response: object, cost: number]>([
  [
    'Anthropic counts the cache beside the input',
    'anthropic',
    'claude-sonnet-5',
    {
      usage: {
        input_tokens: 10_000,
        output_tokens: 2000,
        cache_read_input_tokens: 100_000,
        cache_creation_input_tokens: 20_000,
      },
    },
    0.02 + 0.02 + 0.02 + 0.08,
  ],
  [
    'Chat Completions counts it within',
    'openai',
    'gpt-5.6-terra',
    { usage: { prompt_tokens: 130_000, completion_tokens: 2000, prompt_tokens_details: promptOf130k } },
    0.02 + 0.024 + 0.02 + 0.05,
  ],
  [
    'so does the Responses API, and earlier models write to it for no more than the input costs',
    'openai',
    'gpt-5.5',
    { usage: { input_tokens: 130_000, output_tokens: 2000, input_tokens_details: promptOf130k } },
    0.15 + 0.06 + 0.05,
  ],
  [
    'xAI tells its thoughts by the total',
    'xai',
    'grok-4.3',
    {
      usage: {
        prompt_tokens: 130_000,
        completion_tokens: 500,
        total_tokens: 132_000,
        prompt_tokens_details: { cached_tokens: 100_000 },
      },
    },
    0.0375 + 0.005 + 0.02,
  ],
  [
    'Google tells them apart',
    'google',
    'gemini-3.8-flash',
    {
      usageMetadata: {
        promptTokenCount: 130_000,
        candidatesTokenCount: 500,
        thoughtsTokenCount: 1500,
        cachedContentTokenCount: 100_000,
      },
    },
    0.045 + 0.015 + 0.015,
  ],
])('each token is billed and shown once: %s', async (_shape, provider, model, response, cost) => {
  const { log } = await createLog();
  expect(await logApiUsage(log, null, { provider, model, response })).toBe(true);
  const { totalCost, totalTokens } = await log.summarize();
  expect(totalCost).toBeCloseTo(cost, 10);
  expect(totalTokens.output).toBe(2000);
  // Adding the three kinds shows double counting: if cached tokens stayed in the plain input as
  // well, the sum would exceed 130,000.
  expect(totalTokens.input + totalTokens.cacheRead + totalTokens.cacheCreation).toBe(130_000);
});

test('each month has its file, and the newest entries come first', async () => {
  const { log, clock } = await createLog();
  // The entries fall at 23:59:00, 23:59:30, 00:00:00 and 00:00:30, so a and b belong to April, c
  // and d to May.
  for (const feature of ['a', 'b', 'c', 'd']) {
    await log.recordUsage({ ...call, feature });
    await clock.advance(30_000);
  }
  expect((await log.listLogFiles()).map((file) => file.yearMonth)).toEqual(['2026-05', '2026-04']);
  const list = async (query: Parameters<typeof log.listEntries>[0]) =>
    (await log.listEntries(query)).map((entry) => entry.feature).join('');
  expect(await list({})).toBe('dcba');
  // May holds only two entries, so the third has to come from the April file.
  expect(await list({ limit: 3 })).toBe('dcb');
  // Both bounds are exclusive: a lies exactly on the lower one and d on the upper one, and neither
  // is listed.
  expect(await list({ since: '2026-04-30T23:59:00.000Z', until: '2026-05-01T00:00:30.000Z' })).toBe('cb');
  expect(await list({ since: '2026-05-01T00:00:00.000Z' })).toBe('d');
  expect(await list({ feature: 'b', provider: 'anthropic' })).toBe('b');
  expect(await list({ provider: 'openai' })).toBe('');
});

test('a line torn by a crash costs neither the lines before it nor the next one', async () => {
  const { log, dir } = await createLog();
  await log.recordUsage({ ...call, feature: 'before' });
  // The fragment has no line break at its end. The next entry stays readable only if it is not
  // glued to this rest.
  await appendFile(join(dir, '2026-04.jsonl'), '{"timestamp":"2026-04-30T23:5');
  await log.recordUsage({ ...call, feature: 'after' });
  expect((await log.listEntries()).map((entry) => entry.feature)).toEqual(['after', 'before']);
});

test('what is asked while the disk is full is booked once there is room', async () => {
  const { log, clock } = await createLog();
  const makeRoom = await fillDisk();
  // False means not written yet, not lost: the entry is still waiting for a later attempt.
  expect(await log.recordUsage({ ...call, feature: 'a' })).toBe(false);
  // By now the clock stands at 00:00:30 in May. The entry must still carry the time of the call,
  // and that time also decides its month file.
  await clock.advance(90_000);
  makeRoom();
  await clock.advance(60_000);
  // The late write goes to the real disk, which the test clock does not control, so the result is
  // polled for.
  await expect
    .poll(() => log.listEntries())
    .toMatchObject([{ feature: 'a', timestamp: '2026-04-30T23:59:00.000Z' }]);
});

test('the summary adds up money, tokens, savings and quota units', async () => {
  const { log } = await createLog();
  await log.recordUsage({
    ...call,
    feature: 'chat',
    usage: { inputTokens: 1000, cacheReadTokens: 1_000_000 },
  });
  // No price is known for this model, so it counts as a call with tokens but adds no cost and
  // raises priceMissingCount.
  await log.recordUsage({ provider: 'openai', model: 'gpt-99', usage: { inputTokens: 5 } });
  // "constructor" is also a property that plain objects inherit. Grouping by such an object would
  // find that function instead of an empty place.
  await log.recordUsage({ provider: 'tavily', model: 'search-advanced', feature: 'constructor' });
  await log.recordUsage({ provider: 'tavily', model: 'search-basic', feature: 'constructor' });
  await log.recordUsage({ provider: 'local', model: 'local', feature: 'chat' });

  const summary = await log.summarize();
  expect(summary).toMatchObject({
    totalCalls: 5,
    totalTokens: { input: 1005, output: 0, cacheRead: 1_000_000, cacheCreation: 0 },
    priceMissingCount: 1,
    unitsByProvider: { tavily: 3 },
  });
  expect(summary.totalCost).toBeCloseTo(0.303, 10);
  // One million cached tokens at 0.30 instead of 3 save 2.70.
  expect(summary.cacheSavings).toBeCloseTo(2.7, 10);
  // Only anthropic has a cost. The others tie at zero and keep the order in which they were met,
  // newest entry first.
  expect(summary.byProvider.map((bucket) => bucket.key)).toEqual(['anthropic', 'local', 'tavily', 'openai']);
  expect(summary.byModel[0]).toMatchObject({
    key: 'anthropic/claude-sonnet-4-6',
    calls: 1,
    inputTokens: 1000,
  });
  expect(summary.byFeature.map(({ key, calls, units }) => [key, calls, units])).toEqual([
    ['chat', 2, 0],
    ['constructor', 2, 3],
    ['unlabeled', 1, 0],
  ]);
});

test('what the user has started is told from what ran by itself', async () => {
  const { log } = await createLog();
  const work = () => log.recordUsage({ ...call, feature: 'digest', usage: { outputTokens: 1_000_000 } });
  await runStartedBy('user', work);
  await runStartedBy('program', work);
  // The newest entry comes first, so the undefined belongs to the program and the true to the
  // user.
  expect((await log.listEntries()).map(({ isByHand }) => isByHand)).toEqual([undefined, true]);
  // byHand is a share of the bucket: two calls at 15 each, one of them started by the user.
  expect((await log.summarize()).byFeature).toMatchObject([{ calls: 2, byHand: { calls: 1, cost: 15 } }]);
});

test('clearing deletes the monthly files and nothing else', async () => {
  const { log, dir } = await createLog();
  await mkdir(dir, { recursive: true });
  // Only names made of a year, a month and .jsonl count as files of the ledger, so the notes
  // survive.
  for (const name of ['2026-04.jsonl', '2026-05.jsonl', 'notes.txt']) await writeFile(join(dir, name), '');
  expect(await log.clearAll()).toBe(2);
  expect(await readdir(dir)).toEqual(['notes.txt']);
});

test('a call that cannot be recorded fails nobody', async () => {
  const { log } = await createLog();
  expect(await log.recordUsage({ ...call, model: '' })).toBe(false);
  // The folder is asked for again with each use, so this error arises inside the calls below and
  // has to be caught there.
  const getProfileDir = () => {
    throw new Error('no profile');
  };
  const homeless = createUsageLog({ debugLog: () => {}, getProfileDir });
  expect(await homeless.recordUsage(call)).toBe(false);
  expect(await homeless.listEntries()).toEqual([]);
});
