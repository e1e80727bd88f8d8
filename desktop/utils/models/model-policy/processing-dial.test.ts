import { expect, test } from 'vitest';
import type { SettingsValues } from '../../../settings/settings-values.js';
import { REGISTRY } from './background-functions.js';
import { applyMode, clearChoice, deriveMode, rememberChoice } from './processing-dial.js';
import { effectiveFor, resolveFor } from './resolve-model.js';

type Settings = Partial<SettingsValues>;

const downloaded = { downloadedLocalModels: ['a.gguf', 'b.gguf'] };

test('turning to local takes all governed functions to the first downloaded model', () => {
  const patch = applyMode('local', {}, downloaded);
  const governed = REGISTRY.filter((entry) => entry.governed).map(({ key }) => effectiveFor(key, patch));
  expect(governed).toHaveLength(12);
  expect(new Set(governed)).toEqual(new Set(['local:a.gguf']));
  expect(deriveMode(patch)).toBe('local');
  expect(deriveMode({})).toBe('cloud');
});

test.each([
  ['cloud', { processingModel: 'gpt-5' }, 'gpt-5'],
  ['local', { defaultLocalModel: 'local:b.gguf' }, 'local:b.gguf'],
])('a default chosen after turning to %s reaches what nobody has set by hand', (mode, chosenLater, model) => {
  const byHand = rememberChoice('ideaMiner', mode === 'cloud' ? 'gpt-5-mini' : 'local:a.gguf');
  const settings = { ...byHand, ...applyMode(mode, byHand, downloaded), ...chosenLater };
  expect(resolveFor('distillation', settings)).toBe(model);
  expect(resolveFor('ideaMiner', settings)).toBe(byHand.modelLanes.ideaMiner?.active);
});

test('a choice survives a round trip, and one function on the other side reads as hybrid', () => {
  const unknownLane = { fromTheFuture: { active: 'gpt-9' } };
  let settings: Settings = { modelLanes: unknownLane };
  const turn = (patch: Settings) => {
    settings = { ...settings, ...patch };
  };
  turn(rememberChoice('ideaMiner', 'local:b.gguf', settings));
  expect(deriveMode(settings)).toBe('hybrid');
  turn(applyMode('cloud', settings));
  expect(deriveMode(settings)).toBe('cloud');
  turn(applyMode('local', settings, downloaded));
  expect(settings.modelLanes?.ideaMiner).toEqual({ active: 'local:b.gguf', local: 'local:b.gguf' });
  expect(settings.modelLanes).toMatchObject(unknownLane);
});

test('a cleared function inherits again but keeps its memory', () => {
  const cloudChoice = rememberChoice('ideaMiner', 'gpt-5', {});
  const cleared = clearChoice('ideaMiner', cloudChoice);
  expect(cleared.modelLanes).toEqual({ ideaMiner: { cloud: 'gpt-5' } });
  expect(resolveFor('ideaMiner', cleared)).toBe('claude-sonnet-4-6');

  const localChoice = rememberChoice('ideaMiner', 'local:b.gguf', { useLocalProcessing: true });
  const clearedLocal = clearChoice('ideaMiner', localChoice);
  expect(resolveFor('ideaMiner', { ...clearedLocal, useLocalProcessing: true })).toBe('local:b.gguf');

  expect(clearChoice('timeline', cloudChoice)).toEqual(cloudChoice);
});

test('cloud stays hybrid where an interactive model is a local one', () => {
  const settings = { preferredModel: 'local:a.gguf' };
  expect(deriveMode({ ...settings, ...applyMode('cloud', settings) })).toBe('hybrid');
});

test.each<[change: () => unknown, message: string]>([
  [() => applyMode('hybrid'), `model-policy: applyMode expects 'local' or 'cloud', got "hybrid"`],
  [() => rememberChoice('ideaMiner', ''), 'model-policy: rememberChoice needs a model id'],
  [() => rememberChoice('__proto__', 'gpt-5'), 'model-policy: unknown function key "__proto__"'],
  [() => clearChoice('nothing'), 'model-policy: unknown function key "nothing"'],
])('refuses a change that means nothing: %s', (change, message) => {
  expect(change).toThrow(message);
});
