/*
 * Checks how requests reach a local model, against a fake engine held in memory and the real
 * routing log in temporary folders. A test sets fields of the shared `engine` object, calls
 * through the common `request`, and then compares the answer, the loads, the usage records and the
 * logged decisions. Since that state is shared, it is put back before each test.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { OUTCOME, routingLog } from '../routing-log/routing-log.js';
import type { UsageRecord } from '../usage-log/usage-entry.js';
import { classifyLocalFailure } from './local-failure.js';
import { tryLocalGenerate, tryRoutedLocal } from './local-first.js';
import type { DownloadedModel, LocalInferenceStatus } from './local-inference-types.js';

const root = await mkdtemp(join(tmpdir(), 'local-first-'));
afterAll(() => rm(root, { recursive: true }));

const engine = {
  loaded: null as string | null,
  text: ' Done. ' as string | null,
  isTruncated: false,
  loads: [] as string[],
};
const usage: UsageRecord[] = [];

// `usage` is emptied in place because `request` holds on to that very array. The new log folder
// keeps the decisions of earlier tests out of `readDecisions`.
beforeEach(async () => {
  Object.assign(engine, { loaded: null, text: ' Done. ', isTruncated: false, loads: [] });
  usage.length = 0;
  routingLog.init({ dir: await mkdtemp(join(root, 'log-')) });
});

const request = {
  localInference: {
    getStatus: async () =>
      ({ loaded: engine.loaded !== null, modelName: engine.loaded }) as LocalInferenceStatus,
    listModels: async () => [{ filename: 'owl-7b.gguf', name: 'Owl' }] as DownloadedModel[],
    async loadModel(filename: string) {
      engine.loads.push(filename);
      // The message matches the overflow pattern of `classifyLocalFailure`, so a failure while
      // loading is also reported as INPUT_EXCEEDS_CONTEXT.
      if (engine.text === 'broken') throw new Error('out of context');
      engine.loaded = filename;
      return { filename, gpuLayers: 0, sizeMB: 1, trainContextSize: null };
    },
    // The prompt is a single blank here, so the text is " Done. " and one more blank, which
    // trimming turns into "Done.".
    generateText: async (prompt: string) =>
      engine.text === null ? null : { text: `${engine.text}${prompt}`, isTruncated: engine.isTruncated },
    generateJson: async () => ({
      text: '{}',
      isTruncated: engine.isTruncated,
      grammarUsed: true,
      grammarError: null,
      error: null,
    }),
  },
  usageLog: { recordUsage: async (record: UsageRecord) => usage.push(record) > 0 },
  settings: {},
  userMessage: ' ',
  feature: 'idea-mining',
  debugLog: () => {},
};

/**
 * The code under test does not wait for its log entries, so this waits for the first one to
 * appear. Where several are due, the later ones may still be missing.
 */
const readDecisions = async () => {
  await vi.waitUntil(async () => (await routingLog.read()).entries.length > 0);
  return (await routingLog.read()).entries.map(({ outcome, reason, model }) => ({ outcome, reason, model }));
};

test('a routed model is loaded once, under whichever name, and leaves its traces', async () => {
  const whole = { text: 'Done.', isTruncated: false };
  expect(await tryRoutedLocal({ ...request, routed: 'local:Owl' })).toEqual(whole);
  // Part of the file name is enough: it leads to owl-7b.gguf, which the call before has loaded
  // already.
  expect(await tryRoutedLocal({ ...request, routed: 'local:owl-7b' })).toEqual(whole);
  expect(await tryRoutedLocal({ ...request, routed: 'local:*' })).toEqual(whole);
  expect(engine.loads).toEqual(['owl-7b.gguf']);
  expect(usage).toHaveLength(3);
  expect(usage[0]).toMatchObject({ provider: 'local', model: 'owl-7b.gguf', feature: 'idea-mining' });
  // The three runs log the same outcome and model, so it does not matter which entry comes first.
  expect((await readDecisions())[0]).toEqual({ outcome: OUTCOME.LOCAL, reason: null, model: 'owl-7b.gguf' });
});

test.each(['local:Owl', 'local:*'])('%s tells of a text that broke off, also of JSON', async (routed) => {
  Object.assign(engine, { loaded: 'owl-7b.gguf', isTruncated: true });
  expect(await tryRoutedLocal({ ...request, routed })).toEqual({ text: 'Done.', isTruncated: true });
  expect(await tryRoutedLocal({ ...request, routed, schema: {} })).toEqual({ text: '{}', isTruncated: true });
});

test.each([
  { routed: 'local:*', text: 'x', reason: 'NO_LOCAL_MODEL_LOADED' },
  { routed: 'local:frog', text: 'x', reason: 'LOCAL_MODEL_NOT_FOUND' },
  { routed: 'local:Owl', text: null, reason: 'EMPTY_OUTPUT' },
  { routed: 'local:Owl', text: 'broken', reason: 'INPUT_EXCEEDS_CONTEXT' },
])('$routed that writes $text falls back: $reason', async ({ routed, text, reason }) => {
  // The first two cases fail before anything is written, so their text plays no part.
  engine.text = text;
  expect(await tryRoutedLocal({ ...request, routed })).toBeNull();
  expect(await readDecisions()).toEqual([{ outcome: OUTCOME.CLOUD_FALLBACK, reason, model: null }]);
  expect(usage).toEqual([]);
});

test('who wants no local processing is not asked, and cloud models are none of its business', async () => {
  engine.loaded = 'owl-7b.gguf';
  expect(await tryRoutedLocal({ ...request, routed: 'gpt-5' })).toBeNull();
  expect(await tryLocalGenerate(request)).toBeNull();
  // The cloud model left no entry: the only one comes from the call whose settings do not ask for
  // local work.
  expect(await readDecisions()).toEqual([{ outcome: OUTCOME.NOT_REQUESTED, reason: null, model: null }]);
  expect(await tryLocalGenerate({ ...request, settings: { useLocalProcessing: true } })).not.toBeNull();
});

test('a text that was too long is told from other failures', () => {
  const error = new Error('Failed to compress chat history for context shift');
  // 3000 letters at three to a token make the estimate of 1000.
  expect(classifyLocalFailure(error, 'x'.repeat(3000), { contextSize: 8192 })).toMatchObject({
    reason: 'INPUT_EXCEEDS_CONTEXT',
    inputTokens: 1000,
    contextSize: 8192,
    estimated: true,
  });
  // A bare string is taken as the message, and 500 letters are cut to 200.
  expect(classifyLocalFailure('y'.repeat(500))).toEqual({
    reason: 'LOCAL_GENERATION_FAILED',
    detail: 'y'.repeat(200),
  });
});
