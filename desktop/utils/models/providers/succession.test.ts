import { afterAll, beforeEach, expect, test } from 'vitest';
import { createDefaultSettings } from '../../../settings/default-settings.js';
import { startFakeProvider } from '../../../testing/fake-provider.js';
import { createModelChoosers } from '../model-policy/model-choosers.js';
import { createProviderClients } from './provider-clients.js';
import { createSuccession } from './succession.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
beforeEach(() => provider.reset());

const connect = (day: string) =>
  createProviderClients({
    getSettings: () => ({ openaiApiKey: 'o', googleApiKey: 'g' }),
    baseUrls: provider.baseUrls,
    succession: createSuccession(() => Date.parse(day)),
  });
const listAsked = () => provider.requests.map(({ model }) => model);
const GONE = { error: { code: 'model_not_found', message: 'The model `gpt-4o-mini` has been deprecated' } };

test.each([
  ['2027-01-13', 'gpt-4o-mini', 'gpt-4o-mini'],
  ['2027-01-14', 'gpt-4o-mini', 'gpt-5.6-luna'],
  ['2027-01-14', 'gemini-2.0-flash-lite', 'gemini-3.5-flash-lite'],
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

test('no other failure leads to another model', async () => {
  const { generateOnce } = connect('2027-01-05');
  provider.fail(401);
  await expect(generateOnce({ model: 'gpt-4o-mini', prompt: 'Hi' })).rejects.toMatchObject({ status: 401 });
  provider.replyRaw(GONE, { status: 404 });
  await expect(generateOnce({ model: 'gpt-5.6-luna', prompt: 'Hi' })).rejects.toMatchObject({ status: 404 });
  expect(listAsked()).toEqual(['gpt-4o-mini', 'gpt-5.6-luna']);
});
