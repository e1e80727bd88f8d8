import { expect, test } from 'vitest';
import { extractUsage, logApiUsage } from './log-api-usage.js';
import type { UsageRecord } from './usage-entry.js';

test.each<[provider: string, response: unknown, counts: number[] | null]>([
  [
    'anthropic',
    {
      usage: {
        input_tokens: 1,
        output_tokens: 2,
        cache_read_input_tokens: 3,
        cache_creation_input_tokens: 4,
      },
    },
    [1, 2, 3, 4],
  ],
  [
    'openai',
    {
      usage: {
        prompt_tokens: 1,
        completion_tokens: 2,
        prompt_tokens_details: { cached_tokens: 3, cache_write_tokens: 4 },
      },
    },
    [1, 2, 3, 4],
  ],
  [
    'xai',
    {
      usage: {
        prompt_tokens: 0,
        input_tokens: 12,
        output_tokens: 2,
        input_tokens_details: { cached_tokens: 3 },
      },
    },
    [12, 2, 3, 0],
  ],
  ['xai', { usage: { prompt_tokens: 37, completion_tokens: 530, total_tokens: 800 } }, [37, 763, 0, 0]],
  [
    'google',
    { usageMetadata: { promptTokenCount: 1, candidatesTokenCount: 2, cachedContentTokenCount: 3 } },
    [1, 2, 3, 0],
  ],
  ['google', { usageMetadata: { candidatesTokenCount: 2, thoughtsTokenCount: 500 } }, [0, 502, 0, 0]],
  ['google', {}, [0, 0, 0, 0]],
  ['local', {}, [0, 0, 0, 0]],
  ['local', null, null],
  ['openai', 'text', null],
  ['nobody', {}, null],
])('reads the counts of %s from %j', (provider, response, counts) => {
  expect(extractUsage(provider, response) && Object.values(extractUsage(provider, response)!)).toEqual(
    counts,
  );
});

test('records what it can tell, and never fails its caller', async () => {
  const records: UsageRecord[] = [];
  const usageLog = { recordUsage: async (record: UsageRecord) => records.push(record) > 0 };
  const log = (options: Parameters<typeof logApiUsage>[2]) => logApiUsage(usageLog, null, options);

  expect(await log({ provider: 'nobody', model: 'm', response: {} })).toBe(false);
  expect(await log({ provider: 'nobody', model: 'm', usage: {}, feature: 'f' })).toBe(true);
  expect(await log({ provider: 'openai', model: '', usage: {} })).toBe(false);
  expect(records).toEqual([{ provider: 'nobody', model: 'm', usage: {}, feature: 'f' }]);

  const broken = { recordUsage: () => Promise.reject(new Error('disk full')) };
  expect(await logApiUsage(broken, undefined, { provider: 'openai', model: 'm', usage: {} })).toBe(false);
  expect(await logApiUsage(null, undefined, { provider: 'openai', model: 'm', usage: {} })).toBe(false);
});
