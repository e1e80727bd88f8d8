import { expect, test } from 'vitest';
import { localModelFilename, resolveModelProvider } from './model-id.js';

test.each([
  ['claude-opus-4-8-1m', 'anthropic', null],
  ['CLAUDE-sonnet-5', 'anthropic', null],
  ['gemini-2.5-flash', 'google', null],
  ['imagen-4.0-generate-001', 'google', null],
  ['grok-4.3', 'xai', null],
  ['dall-e-3', 'openai', null],
  ['', 'openai', null],
  [undefined, 'openai', null],
  [{}, 'openai', null],
  ['local:model.gguf', 'local', 'model.gguf'],
  ['local:*', 'local', '*'],
  ['local:', 'local', ''],
  // Served locally, but no file can be taken from it.
  ['LOCAL:model.gguf', 'local', null],
])('%j is served by %s, file %j', (id, provider, filename) => {
  expect(resolveModelProvider(id)).toBe(provider);
  expect(localModelFilename(id)).toBe(filename);
});
