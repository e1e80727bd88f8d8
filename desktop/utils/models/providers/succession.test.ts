import { afterAll, beforeEach, expect, test } from 'vitest';
import { PROVIDERS } from '#shared/models/catalog.js';
import { findAnswerer } from '#shared/models/serving-model.js';
import { createDefaultSettings } from '../../../settings/default-settings.js';
import { startFakeProvider } from '../../../testing/fake-provider.js';
import { createModelChoosers } from '../model-policy/model-choosers.js';
import { listNearestModels } from './nearest-models.js';
import { createProviderClients } from './provider-clients.js';
import { createSuccession } from './succession.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
beforeEach(() => {
  provider.reset();
  provider.end([]);
});

const connect = (day: string) =>
  createProviderClients({
    getSettings: () => ({ anthropicApiKey: 'a', openaiApiKey: 'o', googleApiKey: 'g', xaiApiKey: 'x' }),
    baseUrls: provider.baseUrls,
    succession: createSuccession(() => Date.parse(day)),
  });
const listAsked = () => provider.requests.map(({ model }) => model);
const GONE = { error: { code: 'model_not_found', message: 'The model `gpt-4o-mini` has been deprecated' } };

test.each([
  ['2027-01-13', 'gpt-4o-mini', 'gpt-4o-mini'],
  ['2027-01-14', 'gpt-4o-mini', 'gpt-5.6-luna'],
  ['2027-01-14', 'gemini-2.0-flash-lite', 'gemini-3.5-flash-lite'],
  ['2027-01-14', 'gpt-4o-2024-08-06', 'gpt-5.6-luna'],
  ['2027-01-14', 'gpt-9-nova', 'gpt-9-nova'],
])('on %s, %s is answered by %s, who is billed', async (day, model, successor) => {
  const { generateOnce, findServing } = connect(day);
  expect(findServing(model)).toBe(successor);
  expect(await generateOnce({ model, prompt: 'Hi' })).toMatchObject({ model: successor });
  expect(listAsked()).toEqual([successor]);
});

test('where a model ends before its day, its successor answers, and from then on at once', async () => {
  const { generateOnce } = connect('2027-01-05');
  provider.replyRaw(GONE, { status: 404 });
  const request = { model: 'gpt-4o-mini', prompt: 'Hi' };
  expect(await generateOnce(request)).toMatchObject({ model: 'gpt-5.6-luna' });
  await generateOnce(request);
  expect(listAsked()).toEqual(['gpt-4o-mini', 'gpt-5.6-luna', 'gpt-5.6-luna']);
});

test('calls that were under way together when the model was gone are all answered', async () => {
  const { generateOnce } = connect('2027-01-05');
  provider.replyRaw(GONE, { status: 404 });
  provider.replyRaw(GONE, { status: 404 });
  const request = { model: 'gpt-4o-mini', prompt: 'Hi' };
  const answers = await Promise.all([generateOnce(request), generateOnce(request)]);
  expect(answers.map(({ model }) => model)).toEqual(['gpt-5.6-luna', 'gpt-5.6-luna']);
});

test('chats know their model by the name of who answers, also where a half answer is billed', () => {
  const settings = { ...createDefaultSettings('profile'), preferredModel: 'gpt-5', xaiModel: 'grok-3' };
  const { findServing } = connect('2027-01-05');
  const choosers = createModelChoosers({ getSettings: () => settings }, findServing);
  expect(choosers.getOrchestratorModel()).toBe('gpt-5.6-terra');
  expect(choosers.getModelForProvider('xai')).toBe('grok-4.3');
});

test.each([
  // Of its own kind, though another is nearer.
  ['claude-haiku-4-5', ['claude-sonnet-5', 'claude-haiku-4-5-20251001'], ['claude-sonnet-5']],
  [
    'claude-opus-5',
    ['claude-fable-5', 'claude-opus-4-7', 'claude-opus-4-8'],
    ['claude-opus-4-8', 'claude-opus-4-7', 'claude-fable-5'],
  ],
  ['claude-opus-4-8-1m', ['claude-opus-4-8', 'claude-opus-5', 'claude-opus-4-1'], ['claude-opus-5']],
  [
    'gpt-5.6-luna',
    ['gpt-5.6-terra', 'gpt-image-3', 'gpt-7-luna', 'gpt-10-luna'],
    ['gpt-5.6-terra', 'gpt-10-luna'],
  ],
  ['gpt-9-nova', ['gpt-5.6-terra', 'gpt-10-nova'], []],
  ['gpt-image-2.6-flare', ['gpt-6-astra', 'gpt-image-2.6-sunburst'], ['gpt-image-2.6-sunburst']],
])('for %s, of %j may answer: %j', (model, offered, successors) => {
  expect(listNearestModels(model, offered)).toEqual(successors);
});

test.each([
  ['claude-opus-5', 'claude-opus-4-8'],
  ['gpt-5.6-luna', 'gpt-6-luna'],
  ['gemini-3.8-flash', 'gemini-3.7-flash'],
  ['grok-4.6', 'grok-4.5'],
])('where %s ends unforeseen, %s answers, and from then on at once', async (model, successor) => {
  const { generateOnce, findServing } = connect('2027-01-05');
  provider.end([model]);
  const request = { model, prompt: 'Hi' };
  expect(await generateOnce(request)).toMatchObject({ text: expect.stringMatching(/./), model: successor });
  await generateOnce(request);
  expect(listAsked()).toEqual([model, successor, successor]);
  expect(findServing(model)).toBe(successor);
});

test('where others are gone as well, three are asked before the first refusal counts', async () => {
  const { generateOnce, findServing } = connect('2027-01-05');
  provider.end(Object.keys(PROVIDERS.openai.models));
  const asking = generateOnce({ model: 'gpt-5.5', prompt: 'Hi' });
  await expect(asking).rejects.toThrow('The model `gpt-5.5` does not exist');
  expect(listAsked()).toHaveLength(4);
  expect(findServing('gpt-5.5')).toBe('gpt-5.5');
});

test('no other failure leads to another model', async () => {
  const { generateOnce, playRound } = connect('2027-01-05');
  provider.fail(401);
  await expect(generateOnce({ model: 'gpt-4o-mini', prompt: 'Hi' })).rejects.toMatchObject({ status: 401 });
  // The user's own account keeps it back.
  const message = 'Project `p` does not have access to model `gpt-5.5`';
  provider.replyRaw({ error: { message, code: 'model_not_found' } }, { status: 403 });
  await expect(generateOnce({ model: 'gpt-5.5', prompt: 'Hi' })).rejects.toThrow(message);
  // OpenAI has never had it, and a model of its own is not what was wanted.
  provider.end(['gemini-3.8-flash']);
  const messages = [{ role: 'user', content: 'Hi' }];
  const asking = playRound('openai', { model: 'gemini-3.8-flash', messages, maxTokens: 9 });
  await expect(asking).rejects.toMatchObject({ status: 404 });
  expect(listAsked()).toEqual(['gpt-4o-mini', 'gpt-5.5', 'gemini-3.8-flash']);
});

test.each([
  ['gpt-5.4', 'gpt-5.4-2026-03-05', 'gpt-5.4'],
  ['gpt-5.4', 'gpt-5.6-luna-2026-07-01', 'gpt-5.6-luna'],
  ['claude-opus-4-8-1m', 'claude-opus-4-8', 'claude-opus-4-8-1m'],
  ['gemini-3.5-flash', 'gemini-3.6-flash', 'gemini-3.6-flash'],
  ['local.gguf', 'gpt-oss', 'local.gguf'],
  ['gpt-5.4', undefined, 'gpt-5.4'],
])('an answer by %s that names %s is billed as one by %s', (asked, named, answerer) => {
  expect(findAnswerer(asked, named)).toBe(answerer);
});
