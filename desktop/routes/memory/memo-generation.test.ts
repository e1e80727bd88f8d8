import { type RequestHandler, Router } from 'express';
import { beforeEach, expect, test } from 'vitest';
import type { JsonRecord } from '../../../src/shared/unknown-values.js';
import { startTestServer } from '../../server/test-server.js';
import type { LocalInferenceStatus } from '../../utils/models/local-models/local-inference-types.js';
import { createTestWriter } from '../../utils/models/model-policy/test-writer.js';
import { createMemoGenerationRoute } from './memo-generation.js';

const MESSAGES = [
  { role: 'system', content: 'Be brief.' },
  { role: 'user', content: [{ type: 'text', text: 'Sum up the week.' }] },
  { role: 'user', content: 'Now.' },
];
const CLOUD_KEYS = { anthropicApiKey: 'a', openaiApiKey: 'o', googleApiKey: 'g', xaiApiKey: 'x' };

let settings: JsonRecord;
/** File names of the models that can write, and the one that is loaded. */
let local: { models: string[]; loaded: string | null };
let localRequests: JsonRecord[];
/** What the provider's route answers, and what it was asked. */
let answer: { status?: number; body: unknown };
let posts: { path: string; body: JsonRecord }[];

beforeEach(() => {
  settings = { ...CLOUD_KEYS };
  local = { models: [], loaded: null };
  localRequests = [];
  answer = {
    body: { processedTurns: [{ type: 'tool' }, { type: 'assistantText', content: 'A calm week.' }] },
  };
  posts = [];
});

const answerChat: RequestHandler = (req, res) => {
  posts.push({ path: req.path, body: req.body });
  if (answer.body === null) {
    req.socket.destroy();
    return;
  }
  res.status(answer.status ?? 200).send(answer.body);
};
const router = Router();
router.post(['/claude-chat', '/gpt-chat', '/gemini-chat', '/grok-chat'], answerChat);
const getSettings = () => settings as never;
const services = {
  debugLog() {},
  settingsManager: { getSettings },
  localInference: {
    getStatus: async () =>
      ({ loaded: local.loaded !== null, modelName: local.loaded }) as LocalInferenceStatus,
  },
};
const { writeText } = createTestWriter({
  getSettings,
  async tryRoutedLocal(request) {
    localRequests.push(request);
    const file = request.routed.slice('local:'.length);
    const canWrite = file === '*' ? local.loaded : local.models.includes(file);
    return canWrite ? 'Written at home.' : null;
  },
});
router.use(createMemoGenerationRoute({ ...services, writeText }));
const api = await startTestServer(router);
const generate = (body: object = {}) => api.post('/memo/generate', { messages: MESSAGES, ...body });

test('a memo is written by the provider of the chosen model, without tools and without being remembered', async () => {
  settings.processingModel = 'claude-opus-5';
  const request = {
    currentGraphId: 'g1',
    currentProjectId: 'p1',
    skipKeystones: true,
    skipMemoryBundle: true,
    feature: 'auto-memo',
  };
  expect(await generate({ ...request, toolMode: 'auto', noMemoryCapture: false })).toEqual({
    status: 200,
    body: {
      memo: 'A calm week.',
      provider: 'anthropic',
      model: 'claude-opus-5',
      context: { graphId: 'g1', projectId: 'p1' },
    },
  });
  expect(posts).toEqual([
    {
      path: '/claude-chat',
      body: {
        ...request,
        messages: MESSAGES,
        model: 'claude-opus-5',
        toolMode: 'none',
        noMemoryCapture: true,
      },
    },
  ]);
});

test.each([
  ['nobody in particular', null, {}, '/gemini-chat', 'gemini-2.5-flash'],
  ['an unknown family', 'unknown', { processingModel: 'o3' }, '/gpt-chat', 'o3'],
  ['a provider', 'xai', { xaiModel: 'grok-3' }, '/grok-chat', 'grok-3'],
  [
    'a provider without a key',
    'xai',
    { xaiModel: 'grok-3', xaiApiKey: '' },
    '/gemini-chat',
    'gemini-2.5-flash',
  ],
  [
    'nobody in particular, with the key of one provider',
    null,
    { googleApiKey: '', openaiApiKey: '', xaiApiKey: '', anthropicModel: 'claude-sonnet-5' },
    '/claude-chat',
    'claude-sonnet-5',
  ],
  ['the assistant', 'lumora', { preferredModel: 'claude-opus-5' }, '/claude-chat', 'claude-opus-5'],
  [
    'a provider, while another model is pinned',
    'xai',
    { modelLanes: { memoGeneration: { active: 'claude-opus-5' } } },
    '/claude-chat',
    'claude-opus-5',
  ],
])('the voice of %s', async (_case, targetGenus, changes, path, model) => {
  Object.assign(settings, changes);
  expect(await generate({ targetGenus })).toMatchObject({ status: 200, body: { model } });
  expect(posts).toMatchObject([{ path, body: { model, feature: 'memo-generation' } }]);
});

test.each([
  [
    {
      processedTurns: [
        { type: 'assistantText', content: '(tool request suppressed in Roundtable; no text returned)' },
      ],
    },
  ],
  [{ processedTurns: [{ type: 'assistantText', content: ' \n' }] }],
  [{ error: 'Google API key required' }],
  ['<html>'],
])('no memo is made of %j', async (body) => {
  answer = { status: 400, body };
  expect(await generate()).toEqual({ status: 500, body: { error: 'Empty memo result' } });
});

test('a broken connection fails the memo', async () => {
  answer = { body: null };
  expect(await generate()).toEqual({
    status: 500,
    body: { error: expect.stringMatching(/^Model call failed: ./) },
  });
});

test('a request without messages is refused', async () => {
  const refusal = { status: 400, body: { error: 'Missing messages for memo generation' } };
  expect(await api.post('/memo/generate')).toEqual(refusal);
  expect(await generate({ messages: [] })).toEqual(refusal);
  expect(posts).toEqual([]);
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
  expect(posts).toEqual([]);
});

test.each([
  [
    'a chosen one',
    { modelLanes: { memoGeneration: { active: 'local:gone.gguf' } } },
    'Local model "gone.gguf" is set as the processing/Lumora model but could not generate (not downloaded, or failed to load). Load it in Tools > Local Models, or set a cloud model.',
  ],
  [
    'whichever is loaded',
    { useLocalProcessing: true },
    'Background Processing is set to Local, but no local model is loaded that could generate. Load one in Tools > Local Models, or set a cloud model.',
  ],
])(
  'a local model that cannot write fails the memo, and no provider sees the text: %s',
  async (_case, changes, error) => {
    Object.assign(settings, changes);
    expect(await generate()).toEqual({ status: 500, body: { error } });
    expect(posts).toEqual([]);
  },
);

test('a look back on what was said to a local model goes to no provider when there is no such model', async () => {
  expect(await generate({ targetGenus: 'local' })).toEqual({
    status: 500,
    body: { error: expect.stringContaining('Tools > Local Models') },
  });
  expect(posts).toEqual([]);
});

test('without any key the memo fails with what to do about it', async () => {
  settings = {};
  expect(await generate()).toEqual({
    status: 500,
    body: { error: 'No configured LLM provider — set an API key in Settings' },
  });
});
