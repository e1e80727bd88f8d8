import { beforeEach, expect, test } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { createTestStore } from '#store/test-store.js';
import { startTestServer } from '../../server/test-server.js';
import { createTestErrands } from '../../utils/jobs/errands/test-errands.js';
import type { LocalInferenceStatus } from '../../utils/models/local-models/local-inference-types.js';
import { createMemoWriter } from '../../utils/models/memos/write-memo.js';
import { createTestWriter, startTestWriter } from '../../utils/models/model-policy/test-writer.js';
import { createMemoGenerationRoute } from './memo-generation.js';

const MESSAGES = [
  { role: 'system', content: 'Be brief.' },
  { role: 'user', content: [{ type: 'text', text: 'Sum up the week.' }] },
  { role: 'user', content: 'Now.' },
];

const { provider, settings, settingsManager } = await startTestWriter();
const defaults = { ...settings };
/** File names of the models that can write, and the one that is loaded. */
let local: { models: string[]; loaded: string | null };
let localRequests: JsonRecord[];
/** What the memory is asked for. */
let told: { path: string; body: JsonRecord }[];

const { writeText, usage } = createTestWriter({
  ...settingsManager,
  baseUrls: provider.baseUrls,
  async tryRoutedLocal(request) {
    localRequests.push(request);
    const file = request.routed.slice('local:'.length);
    const canWrite = file === '*' ? local.loaded : local.models.includes(file);
    return canWrite ? { text: 'Written at home.', isTruncated: false } : null;
  },
});
const writeMemo = createMemoWriter({
  settingsManager,
  writeText,
  providers: { findServing: (model) => model },
  localInference: {
    getStatus: async () =>
      ({ loaded: local.loaded !== null, modelName: local.loaded }) as LocalInferenceStatus,
  },
  async tellMemories({ path, body }) {
    told.push({ path, body });
    body.messages = [{ role: 'system', content: 'The user sails.' }, ...body.messages];
  },
});
const api = await startTestServer(
  createMemoGenerationRoute({
    writeMemo,
    errands: createTestErrands(),
    memoryManager: (await createTestStore().open()).memory,
  }),
);
const generate = (body: object = {}) => api.post('/memo/generate', { messages: MESSAGES, ...body });
const lastBody = () => JSON.stringify(provider.requests.at(-1)?.body);

beforeEach(() => {
  for (const name of Object.keys(settings)) if (!(name in defaults)) delete (settings as JsonRecord)[name];
  Object.assign(settings, defaults);
  provider.reset();
  local = { models: [], loaded: null };
  localRequests = [];
  told = [];
  usage.length = 0;
});

test('a refusal takes the place of nothing that a node or a conversation holds', async () => {
  settings.processingModel = 'claude-opus-5';
  for (const use of [{ place: 'g1/node' }, { feature: 'auto-memo' }]) {
    provider.reply('I cannot do that.');
    expect(await generate(use)).toMatchObject({
      status: 500,
      body: { error: expect.stringContaining('did not write') },
    });
  }
  provider.reply('{}');
  expect(await generate()).toMatchObject({ status: 200, body: { memo: '{}' } });
});

test('a memo is written by a model as itself, with what is remembered, and booked as its chat', async () => {
  settings.processingModel = 'claude-opus-5';
  provider.reply('A calm week.');
  const request = { currentGraphId: 'g1', currentProjectId: 'p1', feature: 'auto-memo' };
  expect(await generate({ ...request, skipKeystones: true })).toEqual({
    status: 200,
    body: {
      memo: 'A calm week.',
      provider: 'anthropic',
      model: 'claude-opus-5',
      context: { graphId: 'g1', projectId: 'p1' },
    },
  });
  expect(told).toMatchObject([
    { path: '/api/claude-chat', body: { ...request, skipKeystones: true, model: 'claude-opus-5' } },
  ]);
  expect(provider.requests[0]?.body).toMatchObject({
    system: expect.stringMatching(/^You are Claude \(claude-opus-5\).*\n\nThe user sails\.\n\nBe brief\.$/s),
    messages: [{ role: 'user', content: 'Sum up the week.\n\nNow.' }],
  });
  expect(usage).toMatchObject([{ route: '/api/claude-chat', feature: 'auto-memo', projectId: 'p1' }]);

  await generate({ skipMemoryBundle: true });
  expect(told).toHaveLength(1);
  expect(lastBody()).not.toContain('sails');
});

test.each([
  ['nobody in particular', null, {}, 'gemini-3.5-flash-lite'],
  ['an unknown family', 'unknown', { processingModel: 'o3' }, 'o3'],
  ['a provider', 'xai', { xaiModel: 'grok-3' }, 'grok-3'],
  ['a provider without a key', 'xai', { xaiModel: 'grok-3', xaiApiKey: '' }, 'gemini-3.5-flash-lite'],
  [
    'nobody in particular, with the key of one provider',
    null,
    { googleApiKey: '', openaiApiKey: '', xaiApiKey: '', anthropicModel: 'claude-sonnet-5' },
    'claude-sonnet-5',
  ],
  ['the assistant', 'lumora', { preferredModel: 'claude-opus-5' }, 'claude-opus-5'],
  [
    'a provider, while another model is pinned',
    'xai',
    { modelLanes: { memoGeneration: { active: 'claude-opus-5' } } },
    'claude-opus-5',
  ],
])('the voice of %s', async (_case, targetGenus, changes, model) => {
  Object.assign(settings, changes);
  expect(await generate({ targetGenus })).toMatchObject({ status: 200, body: { model } });
  expect(provider.requests).toMatchObject([{ model }]);
  expect(usage).toMatchObject([{ feature: 'memo-generation' }]);
});

test.each<[string, () => void, string | RegExp]>([
  ['the model says nothing', () => provider.reply(' \n'), 'Empty memo result'],
  ['the key is refused', () => provider.fail(401), /^Model call failed: Invalid API key \(Put in a/],
  [
    'the connection breaks',
    () => provider.reply('A calm', { cutOff: true }),
    /^Model call failed: Connection/,
  ],
])('a memo fails when %s, and the user is told', async (_case, answer, error) => {
  answer();
  expect(await generate()).toEqual({
    status: 500,
    body: { error: typeof error === 'string' ? error : expect.stringMatching(error) },
  });
});

test('a memo that broke off says so', async () => {
  provider.reply('A calm', { outOfTokens: true });
  expect(await generate()).toMatchObject({ status: 200, body: { memo: 'A calm', truncated: true } });
});

test('a request without messages is refused', async () => {
  const refusal = { status: 400, body: { error: 'Missing messages for memo generation' } };
  expect(await api.post('/memo/generate')).toEqual(refusal);
  expect(await generate({ messages: [] })).toEqual(refusal);
  expect(provider.requests).toEqual([]);
});

test.each([
  ['the one picked for background work', { localProcessingModel: 'small.gguf' }, {}, 'small.gguf'],
  ['the one that is loaded', {}, {}, 'loaded.gguf'],
  [
    'the one that is loaded, on request',
    { useLocalProcessing: false },
    { targetGenus: 'local' },
    'loaded.gguf',
  ],
  [
    'a pinned one',
    { useLocalProcessing: false, modelLanes: { memoGeneration: { active: 'local:small.gguf' } } },
    {},
    'local:small.gguf',
  ],
])('a local model writes the memo: %s', async (_case, changes, body, model) => {
  Object.assign(settings, { useLocalProcessing: true }, changes);
  local = { models: ['small.gguf'], loaded: 'loaded.gguf' };
  expect(await generate({ ...body, feature: 'auto-memo' })).toMatchObject({
    status: 200,
    body: { memo: 'Written at home.', provider: 'local', model },
  });
  expect(localRequests).toMatchObject([
    { systemPrompt: 'Be brief.', userMessage: 'Sum up the week.', maxTokens: 1000, feature: 'auto-memo' },
  ]);
  expect(provider.requests).toEqual([]);
});

test.each([
  [
    'a chosen one',
    { modelLanes: { memoGeneration: { active: 'local:gone.gguf' } } },
    {},
    'Local model "gone.gguf" is set as the processing/Lumora model but could not generate (not downloaded, or failed to load). Load it in Tools > Local Models, or set a cloud model.',
  ],
  [
    'whichever is loaded',
    { useLocalProcessing: true },
    {},
    'Background Processing is set to Local, but no local model is loaded that could generate. Load one in Tools > Local Models, or set a cloud model.',
  ],
  [
    'one for a look back on what was said to it',
    {},
    { targetGenus: 'local' },
    'Only a model on this computer may write this, and none could. Load one in Tools > Local Models.',
  ],
])(
  'a local model that cannot write fails the memo, and no provider sees the text: %s',
  async (_case, changes, body, error) => {
    Object.assign(settings, changes);
    expect(await generate(body)).toEqual({ status: 500, body: { error } });
    expect(provider.requests).toEqual([]);
  },
);

test('without any key the memo fails with what to do about it', async () => {
  Object.assign(settings, { anthropicApiKey: '', openaiApiKey: '', googleApiKey: '', xaiApiKey: '' });
  expect(await generate()).toEqual({
    status: 500,
    body: { error: 'No configured LLM provider — set an API key in Settings' },
  });
});
