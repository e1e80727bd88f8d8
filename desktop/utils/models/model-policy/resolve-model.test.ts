import { expect, test } from 'vitest';
import type { SettingsValues } from '../../../settings/settings-values.js';
import { REGISTRY } from './background-functions.js';
import type { CallOptions } from './cloud-chains.js';
import { cheapestFor, isSelectable, pickDefaultModel } from './default-model.js';
import { cloudModelFor, effectiveFor, localModelFor, resolveFor } from './resolve-model.js';

type Settings = Partial<SettingsValues>;

const ALL_KEYS = { openaiApiKey: 'o', anthropicApiKey: 'a', googleApiKey: 'g', xaiApiKey: 'x' };
const ALL_MODELS = { openaiModel: 'gpt', anthropicModel: 'claude', googleModel: 'gemini', xaiModel: 'grok' };

test('without any settings, every function has its own cloud model', () => {
  const models = Object.fromEntries(REGISTRY.map(({ key }) => [key, resolveFor(key)]));
  expect(models).toEqual({
    categorySummary: 'gemini-3.5-flash-lite',
    dailyInsight: 'gemini-3.5-flash-lite',
    proposalMiner: 'gemini-3.5-flash-lite',
    dreamCycle: 'gemini-3.5-flash-lite',
    ideaMiner: 'claude-sonnet-4-6',
    memoGeneration: 'gemini-3.5-flash-lite',
    distillation: 'gemini-3.5-flash-lite',
    scheduledTasks: 'gemini-3.5-flash-lite',
    keystoneMiner: 'gpt-5.4',
    timeline: 'claude-sonnet-5',
    profileProse: 'gemini-3.5-flash-lite',
    threadBrief: 'gemini-3.5-flash-lite',
    newsDigest: 'claude-sonnet-5',
    lumoraChat: 'claude-sonnet-5',
  });
});

test.each<[key: string, settings: Settings, options: CallOptions, model: string]>([
  ['dailyInsight', { processingModel: 'p' }, { override: 'mine' }, 'mine'],
  ['ideaMiner', ALL_MODELS, {}, 'claude'],
  ['memoGeneration', { processingModel: 'p', preferredModel: 'mine' }, { genus: 'lumora' }, 'mine'],
  ['memoGeneration', { processingModel: 'p' }, { genus: 'lumora' }, 'p'],
  ['memoGeneration', { processingModel: 'p', ...ALL_MODELS }, { genus: 'xai' }, 'grok'],
  ['memoGeneration', { processingModel: 'p', ...ALL_MODELS }, { genus: 'constructor' }, 'p'],
  ['keystoneMiner', { ...ALL_KEYS, ...ALL_MODELS }, {}, 'claude'],
  ['keystoneMiner', { ...ALL_KEYS, ...ALL_MODELS }, { provider: 'GOOGLE' }, 'gemini'],
  ['keystoneMiner', { ...ALL_KEYS, ...ALL_MODELS }, { provider: 'xai' }, 'gpt'],
  ['keystoneMiner', { googleApiKey: 'g' }, {}, 'gemini-3.1-pro-preview'],
  ['timeline', { openaiApiKey: 'o', googleApiKey: 'g' }, {}, 'gpt-5.6-terra'],
  ['timeline', { googleApiKey: 'g', googleModel: 'gemini' }, {}, 'gemini'],
  ['profileProse', { googleModel: 'gemini' }, {}, 'gemini'],
  ['threadBrief', { ...ALL_KEYS, processingModel: 'p' }, {}, 'gpt-5.6-luna'],
  ['threadBrief', { anthropicApiKey: 'a', processingModel: 'p' }, {}, 'claude-haiku-4-5'],
  ['newsDigest', { preferredModel: 'mine', chatModel: 'older' }, {}, 'mine'],
  ['newsDigest', { processingModel: 'p', preferredModel: 'mine' }, {}, 'p'],
  ['lumoraChat', { processingModel: 'p', chatModel: 'older' }, {}, 'older'],
  // A local id must never reach a provider.
  ['categorySummary', { processingModel: 'local:a.gguf' }, {}, 'gemini-3.5-flash-lite'],
  ['newsDigest', { processingModel: 'local:a.gguf', preferredModel: 'mine' }, {}, 'mine'],
])('the cloud model of %s with %j and %j is %s', (key, settings, options, model) => {
  expect(cloudModelFor(key, settings, options)).toBe(model);
});

test.each<[settings: Settings, files: string[], model: string]>([
  [{}, [], 'local:*'],
  [{}, ['a.gguf', 'b.gguf'], 'local:a.gguf'],
  [{}, ['local:a.gguf'], 'local:a.gguf'],
  [{ defaultLocalModel: 'gemini-2.5-flash' }, [], 'local:*'],
  [{ defaultLocalModel: 'local:default.gguf' }, ['a.gguf'], 'local:default.gguf'],
  [
    { defaultLocalModel: 'local:default.gguf', modelLanes: { ideaMiner: { local: 'gpt-5' } } },
    [],
    'local:default.gguf',
  ],
  [
    { defaultLocalModel: 'local:default.gguf', modelLanes: { ideaMiner: { local: 'local:b' } } },
    [],
    'local:b',
  ],
])('the local model with %j and files %j is %s', (settings, files, model) => {
  expect(localModelFor('ideaMiner', settings, files)).toBe(model);
});

test('a call site reports what it really uses', () => {
  const settings: Settings = {
    useLocalProcessing: true,
    modelLanes: {
      dreamCycle: { active: 'gpt-5' },
      memoGeneration: { active: 'local:memo.gguf' },
      profileProse: { active: 'gpt-5' },
      lumoraChat: { active: 'gpt-5' },
    },
  };
  expect(effectiveFor('dreamCycle', settings)).toBe('local:memo.gguf');
  expect(effectiveFor('scheduledTasks', settings)).toBe('local:memo.gguf');
  expect(effectiveFor('profileProse', settings)).toBe('local:*');
  expect(effectiveFor('lumoraChat', settings)).toBe('claude-sonnet-5');
  expect(effectiveFor('ideaMiner', settings)).toBe('local:*');
});

test.each(['nothing', 'constructor', '__proto__'])('%s is no function', (key) => {
  expect(() => resolveFor(key)).toThrow(`model-policy: unknown function key "${key}"`);
});

test('a default model is one that the user left enabled', () => {
  const enabledModels = { google: ['gemini-3.1-pro-preview', 'gemini-2.5-flash'], xai: [] };
  expect(pickDefaultModel({ provider: 'google' })).toBe('gemini-3.5-flash-lite');
  expect(pickDefaultModel({ provider: 'google', settings: { enabledModels } })).toBe('gemini-2.5-flash');
  expect(pickDefaultModel({ tier: 'constructor', settings: { xaiApiKey: 'x', enabledModels } })).toBe(
    'grok-4.3',
  );
  expect(pickDefaultModel({})).toBeNull();
  expect(cheapestFor('google', { enabledModels: { google: ['gone'] } })).toBeNull();
  expect(isSelectable('constructor', 'name', {})).toBe(false);
});
