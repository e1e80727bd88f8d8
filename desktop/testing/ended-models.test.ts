import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { systemClock } from '#base/clock/clock.js';
import type { NotificationList } from '#shared/jobs/notifications.js';
import {
  CHAT_PATHS,
  CLOUD_PROVIDERS,
  type CloudProvider,
  findCloudProvider,
  mapProviderFields,
  PRESET_IDS,
} from '#shared/models/catalog.js';
import { recordOf } from '#shared/values/unknown-values.js';
import { startTestServer } from '../server/test-server.js';
import {
  listConversations,
  type ModelFeatures,
  prepareWork,
  prepareWriters,
} from './end-to-end/model-features.js';
import { readOutputLimit } from './fake-provider/request-reading.js';
import { type FakeRequest, startFakeProvider } from './fake-provider.js';

/**
 * As the providers have announced it, since the program's own table may be wrong: the first day without these models. Those of the
 * first row had gone before.
 */
const ENDS = Object.entries({
  '2026-12-31': [
    ...['gpt-5', 'gpt-image-1.5', 'gpt-image-1-mini', 'dall-e-3'],
    ...['claude-sonnet-4-5-20250929', 'claude-sonnet-4-20250514', 'claude-3-5-sonnet-20241022'],
    ...['claude-opus-4-1', 'claude-opus-4', 'claude-haiku-3-5', 'claude-haiku-3'],
    ...['gemini-3.5-flash', 'gemini-3-pro-preview', 'gemini-2.5-pro', 'gemini-2.5-pro-latest'],
    ...['gemini-2.5-flash', 'gemini-2.0-flash-lite', 'imagen-4.0-generate-001'],
    ...['grok-build-0.1', 'grok-3', 'grok-3-mini', 'grok-2'],
  ],
  '2027-01-14': ['gpt-4o', 'gpt-4o-mini'],
  '2027-01-22': ['claude-opus-4-5'],
  '2027-02-10': ['gpt-image-2'],
  '2027-04-01': ['gpt-5.1', 'gpt-5.4-nano'],
  '2027-05-07': ['gemini-3.1-flash-lite'],
});

/** By then, also those are gone whose end the program will only learn of: it must not choose them by itself. */
const AFTER_ALL_ENDS = '2099-01-01';

/** Who thinks before the first word, in the same output limit. Others of Anthropic do unless they are told not to. */
const THINKING = /^(gpt-[5-9]|gemini-(2\.5|[3-9])|grok-4(?!.*non-reasoning)|claude-(fable|sonnet-5|opus-5))/;
const ROOM_FOR_THOUGHTS = 4000;

/** What the user is told where a model has ended, or where one of another provider was to answer. */
const REFUSED = /does not exist|API key (required|not configured)|No API key/;

const provider = await startFakeProvider();
afterAll(provider.stop);
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
const { now } = systemClock;
let aheadMs = 0;
vi.spyOn(systemClock, 'now').mockImplementation(() => now() + aheadMs);
afterAll(() => vi.restoreAllMocks());
const api = await startTestServer({
  settings: { anthropicApiKey: 'a', scheduledTasksExecutionEnabled: true },
});
const { post } = api;
const { settings } = api.host;
const newUser = settings.getSettings();
let features: ModelFeatures;

beforeAll(async () => {
  const { writers } = await prepareWriters(api, provider);
  features = { ...writers, ...(await prepareWork(api)), ...listConversations(api), ...OTHERS };
});

/** To its first minute. Answers the models that are gone by then. */
function travelTo(day: string): string[] {
  aheadMs = Date.parse(day) + 60_000 - now();
  const ended = ENDS.flatMap(([end, models]) => (end <= day ? models : []));
  provider.reset();
  provider.end(ended);
  return ended;
}

const giveKey = (id: CloudProvider, choices = {}) =>
  settings.saveSettings({
    ...newUser,
    ...{ preferredModel: undefined, processingModel: undefined },
    ...mapProviderFields('ApiKey', (_provider, each) => (each === id ? 'k' : '')),
    ...choices,
  });

const messages = [{ role: 'user', content: 'Do you remember the boat that we built?' }];

const OTHERS: ModelFeatures = {
  'a whole answer': async (id) => (await post(CHAT_PATHS[id], { messages })).body.error,
  'the test of a key': async (id) => (await post(`/health/test/${id}`)).body.error,
  'an answer that goes on': async () => (await post('/chat/continue', { messages })).body.error,
  async 'a builder'() {
    const { builderId } = (await post('/mcp-server-builders/create', { serverName: 'Boats' })).body;
    const path = `/mcp-server-builders/${builderId}/stream`;
    const headers = { 'content-type': 'application/json' };
    return (await api.request(path, { method: 'POST', headers, body: '{"message":"Build it"}' })).text();
  },
  async 'the brief of a thread'(id) {
    const turn = { messages, threadId: crypto.randomUUID() };
    for (let count = 0; count < 5; count++) await post(CHAT_PATHS[id], turn);
    const isBrief = ({ body }: FakeRequest) => JSON.stringify(body).includes('Summarize this conversation');
    await vi.waitUntil(() => provider.requests.some(isBrief));
    return undefined;
  },
};

/** What other providers are never asked for. */
const ONLY_FOR: Record<string, CloudProvider[]> = {
  'an answer that goes on': ['anthropic'],
  'a builder': ['anthropic'],
  'the brief of a thread': ['openai', 'anthropic'],
};

const OLDEST = {
  openai: 'gpt-4o',
  anthropic: 'claude-3-5-sonnet-20241022',
  google: 'gemini-2.5-pro-latest',
  xai: 'grok-2',
};

const CHOSEN_LONG_AGO = 'somebody who has chosen long ago';

/** What the settings may hold, and how it came there. */
const CHOICES: Record<string, (id: CloudProvider) => Promise<unknown>> = {
  'a new user': (id) => giveKey(id),
  ...Object.fromEntries(
    PRESET_IDS.map((preset) => [
      `somebody who has chosen "${preset}"`,
      async (id: CloudProvider) => {
        await giveKey(id);
        await post('/health/preset', { preset });
        await post('/health/processing-preset', { preset });
      },
    ]),
  ),
  'somebody whose early version has stored no models': (id) =>
    giveKey(id, { chatModel: '', ...mapProviderFields('Model', () => '') }),
  // Comes last, since the user is told only once of each end.
  [CHOSEN_LONG_AGO]: (id) => {
    const model = OLDEST[id];
    return giveKey(id, {
      preferredModel: model,
      chatModel: model,
      processingModel: model,
      [`${id}Model`]: model,
    });
  },
};

/** Undefined for a request that a model can answer. */
function findProblem({ model, body }: FakeRequest, ended: string[]): string | undefined {
  if (ended.includes(model)) return `${model} was asked`;
  const limit = readOutputLimit(body);
  const thinks = THINKING.test(model) && recordOf(body.thinking).type !== 'disabled';
  // The test of a key wants no answer.
  const isTight = thinks && limit > 16 && limit < ROOM_FOR_THOUGHTS;
  return isTight ? `${model} can only think within ${limit} tokens` : undefined;
}

test.each([
  { day: '2027-01-14', choice: 'a new user' },
  { day: '2027-02-10', choice: 'a new user' },
  ...Object.keys(CHOICES).map((choice) => ({ day: AFTER_ALL_ENDS, choice })),
])('on $day, every feature works for $choice with any single key', async ({ day, choice }) => {
  for (const id of CLOUD_PROVIDERS) {
    const ended = travelTo(day);
    await CHOICES[choice]!(id);
    const asked = Object.entries(features).filter(([name]) => ONLY_FOR[name]?.includes(id) ?? true);
    const told = await Promise.all(asked.map(async ([name, ask]) => `${name}: ${await ask(id)}`));
    const problems = provider.requests.flatMap((request) => findProblem(request, ended) ?? []);
    expect.soft([id, ...told.filter((text) => REFUSED.test(text)), ...new Set(problems)]).toEqual([id]);
  }
  const { notifications }: NotificationList = (await api.get('/notifications')).body;
  const told = notifications.flatMap(({ type, message = '' }) =>
    type === 'model_ended' ? message.replace(/ is no longer.*/, '') : [],
  );
  expect(told.sort()).toEqual(choice === CHOSEN_LONG_AGO ? Object.values(OLDEST).sort() : []);
});

test.each(ENDS)('on %s, somebody answers for each model that ends', async (day, models) => {
  const ended = travelTo(day);
  for (const model of models) {
    const id = findCloudProvider(model);
    // Models that draw do not talk.
    if (!id || model.includes('image')) continue;
    await giveKey(id);
    const { body } = await post('/chat', { model, messages });
    expect.soft([model, body.fullText]).toEqual([model, expect.stringContaining('practice answer')]);
  }
  expect(provider.requests.flatMap((request) => findProblem(request, ended) ?? [])).toEqual([]);
});

test.each([
  ['openai', 'openai', 'gpt-image-2.6-sunburst'],
  ['google', 'gemini', 'gemini-nano-banana-2.1'],
  ['xai', 'grok', 'grok-imagine-image'],
] as const)('on 2027-02-10, %s goes on drawing', async (id, artist, model) => {
  travelTo('2027-02-10');
  await giveKey(id);
  const data = Buffer.from('89504e470d0a1a0a0000000d49484452000004000000070008020000', 'hex').toString(
    'base64',
  );
  const candidates = [{ content: { parts: [{ inlineData: { mimeType: 'image/png', data } }] } }];
  provider.replyRaw({ data: [{ b64_json: data }], candidates });
  const wish = { provider: artist, prompt: 'A boat', model: 'gpt-image-2' };
  expect((await post('/image-gen/generate', wish)).body).toMatchObject({ success: true, model });
  expect(provider.requests).toHaveLength(1);
});
