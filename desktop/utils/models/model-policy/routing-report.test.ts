/*
 * Checks the routing report, the list of selectable models, the count of recent routing and the
 * skip messages. Most cases pass plain settings and facts to a function and compare what comes
 * back. The ledger case instead writes real usage records to a temporary folder, with a test clock
 * that moves them past the start of the counted window.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { createUsageLog } from '../usage-log/usage-log.js';
import { summarizeRecentRouting } from './recent-routing.js';
import { describeRouting, type RuntimeFacts, selectableModels } from './routing-report.js';
import { describeSkip } from './skip-reasons.js';

test.each<[facts: RuntimeFacts, anyModel: string | null, namedModel: string | null]>([
  [{}, 'NO_LOCAL_MODEL_DOWNLOADED', 'NO_LOCAL_MODEL_DOWNLOADED'],
  [{ downloadedLocalModels: ['a.gguf'] }, 'NO_LOCAL_MODEL_LOADED', null],
  [{ downloadedLocalModels: ['a.gguf'], localStatus: { loaded: true, modelName: 'a.gguf' } }, null, null],
])('tells what keeps local work from running: %j', (facts, anyModel, namedModel) => {
  // None of these settings holds a key, so `withUsableKey` finds no other provider and leaves
  // `gpt-5` as it is. That row stays in the cloud lane, where `blocked` is null whatever the local
  // engine does.
  const modelLanes = {
    ideaMiner: { active: 'local:*' },
    timeline: { active: 'local:a.gguf' },
    memoGeneration: { active: 'gpt-5' },
  };
  const { functions } = describeRouting({ modelLanes }, facts);
  // Keyed by function, so the check does not depend on the order of the registry.
  const blocked = Object.fromEntries(functions.map((row) => [row.key, row.blocked]));
  expect(blocked).toMatchObject({ ideaMiner: anyModel, timeline: namedModel, memoGeneration: null });
});

test('reports each side by its own default and who follows whom', () => {
  // Each default holds an id of the wrong kind: a local one in the cloud slot and a cloud one in
  // the local slot. Both are therefore reported as null.
  const report = describeRouting({ processingModel: 'local:a.gguf', defaultLocalModel: 'gpt-5' });
  expect(report).toMatchObject({
    mode: 'cloud',
    governedCount: 12,
    ungovernedCount: 2,
    backgroundCloudConsent: false,
    defaults: { local: null, cloud: null },
    loadedModelName: null,
    contextSize: null,
  });
  // A function that is not migrated or that delegates to another cannot be assigned, which leaves
  // 10 of the 12 governed ones.
  const assignable = report.functions.filter((row) => row.assignable).map((row) => row.key);
  expect(assignable).toHaveLength(10);
  expect(assignable).not.toContain('dreamCycle');
});

test('names the model that will really answer, not one whose provider the user has no key for', () => {
  const { functions, defaults } = describeRouting({
    processingModel: 'gemini-2.5-flash',
    anthropicApiKey: 'a',
    anthropicModel: 'claude-sonnet-5',
  });
  // Gemini is chosen, but only Anthropic has a key, so its chosen model takes over.
  expect(defaults.cloud).toBe('claude-sonnet-5');
  expect(functions[0]).toMatchObject({ key: 'categorySummary', model: 'claude-sonnet-5' });
});

test('offers downloaded files and the enabled models of providers with a key', () => {
  const enabledModels = { google: ['gemini-2.5-flash'], xai: ['grok-3'] };
  // The empty file name must vanish, and the upper-case ending must go from the label but stay in
  // the id.
  const choices = selectableModels({ openaiApiKey: 'o', googleApiKey: 'g', enabledModels }, ['a.GGUF', '']);
  expect(choices.local).toEqual([{ id: 'local:a.GGUF', label: 'a' }]);
  expect(choices.cloud[0]).toEqual({ id: 'gemini-2.5-flash', label: 'gemini-2.5-flash', provider: 'google' });
  expect(choices.cloud[1]?.provider).toBe('openai');
  expect(choices.cloud.some((model) => model.provider === 'xai')).toBe(false);
});

test('counts where background work went in the ledger, and says when it could not count', async () => {
  const profileDir = await mkdtemp(join(tmpdir(), 'routing-'));
  afterAll(() => rm(profileDir, { recursive: true }));
  const clock = createTestClock();
  const usageLog = createUsageLog({ debugLog: () => {}, getProfileDir: () => profileDir, clock });
  // Taken before the clock advances, so the records fall inside the window.
  const sinceMs = clock.now();
  await clock.advance(1000);
  for (const [provider, feature] of [
    ['local', 'thread-brief'],
    ['anthropic', 'thread-brief'],
    ['openai', 'scheduled-task'],
    ['openai', 'health-check'],
  ] as const) {
    await usageLog.recordUsage({ provider, model: 'any', feature });
  }
  // Four records give one local and two cloud: the health check is left out.
  const uncounted = { local: 0, cloud: 0, windowHours: 24, available: false };
  expect(await summarizeRecentRouting(usageLog, sinceMs)).toEqual({
    ...uncounted,
    local: 1,
    cloud: 2,
    available: true,
  });
  expect(await summarizeRecentRouting(usageLog, Number.NaN)).toEqual(uncounted);
  expect(await summarizeRecentRouting(null, sinceMs)).toEqual(uncounted);
});

test.each([
  [
    'INPUT_EXCEEDS_CONTEXT',
    { inputTokens: 12, contextSize: 8 },
    'Input is larger than the local context window: input was 12 tokens, window is 8',
  ],
  [
    'INPUT_EXCEEDS_CONTEXT',
    { detail: 'too long' },
    'Input is larger than the local context window: too long',
  ],
  ['constructor', {}, 'Skipped'],
])('explains the skip %s %j', (code, detail, message) => {
  // `constructor` exists on every plain object by inheritance, so this row proves that only own
  // codes are looked up.
  expect(describeSkip(code, detail)).toEqual({ reason: code, message, ...detail });
});
