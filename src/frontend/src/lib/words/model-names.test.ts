import { afterEach, expect, test, vi } from 'vitest';
import {
  describeModelEnd,
  modelDisplayName,
  nameModel,
  nameModelsIn,
  shortLocalModelName,
} from './model-names.js';

test.each([
  ['openai', 'gpt-5.4-pro', 'GPT-5.4 Pro'],
  ['openai', 'gpt-5.4-pro-2026', 'GPT-5.4'],
  ['openai', 'gpt-5.6', 'GPT-5.6 Sol'],
  ['anthropic', 'claude-opus-4-8-1m-20260101', 'Claude Opus 4.8 (1M)'],
  ['anthropic', 'claude-opus-5-6', 'Claude Opus 5.6'],
  ['anthropic', 'claude-sonnet-4-20250514', 'Claude Sonnet 4'],
  ['openai', 'gpt-5.9-nova', 'gpt-5.9-nova'],
  ['openai', 'gpt-5-3-thinking', 'GPT-5.3'],
  ['openai', 'gpt-5-2025-08-07', 'GPT-5'],
  ['xai', 'grok-4', 'grok-4'],
] as const)('%s names its model %s', (provider, id, name) => {
  expect(modelDisplayName(id, provider)).toBe(name);
});

test.each([
  ['gpt-4', 'GPT-4'],
  ['gpt-4-plugins', 'GPT-4'],
  ['gpt-4-5', 'GPT-4.5'],
  ['gpt-4o', 'GPT-4o'],
  ['text-davinci-002-render-sha', 'GPT-3.5'],
])('an imported chat with %s names the model as its user knew it', (id, name) => {
  expect(nameModel(id)).toBe(name);
});

test.each([
  ['model-00001-of-00003.gguf', 'model'],
  ['hf_owner_tiny.gguf', 'tiny'],
  ['hf_owner_tiny-q4.gguf', 'tiny-q4'],
  ['hf_bartowski_Llama-3.2-3B-Instruct.q4_K_M.GGUF', 'Llama-3.2-3B-Instruct (Q4_K_M)'],
])('the file %s holds the model %s', (file, name) => {
  expect(shortLocalModelName(file)).toBe(name);
});

test('a sentence of the server names models as the rest does, and their sizes apart', () => {
  expect(nameModelsIn('It would use gpt-5.4, gpt-5.4-nano, gpt-5.4-pro or claude-sonnet-4-6.')).toBe(
    'It would use GPT-5.4, GPT-5.4 Nano, GPT-5.4 Pro or Claude Sonnet 4.6.',
  );
  expect(nameModelsIn('dall-e-3 is no longer offered.')).toBe('DALL-E 3 is no longer offered.');
});

afterEach(() => vi.useRealTimers());

test.each([
  ['2027-01-13T23:59Z', 'gpt-4o', undefined],
  ['2027-01-14T00:01Z', 'gpt-4o', 'ended, GPT-5.6 Luna answers'],
  ['2027-01-14T00:01Z', 'grok-3', 'ended, Grok 4.3 answers'],
  ['2027-01-14T00:01Z', 'local:tiny.gguf', undefined],
])('at %s menus say of %s: %s', (time, model, end) => {
  vi.useFakeTimers({ now: new Date(time) });
  expect(describeModelEnd(model)).toBe(end);
});
