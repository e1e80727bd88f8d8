import { afterAll, beforeEach } from 'vitest';
import { startFakeProvider } from '../../../testing/fake-provider.js';
import { createProviderClients } from '../providers/provider-clients.js';
import type { RoundRequest } from './model-round.js';

// A practice provider for the tests of this folder, and what they all ask of it. It ends with the test file.

export const provider = await startFakeProvider();
afterAll(() => provider.stop());
beforeEach(() => provider.reset());

const settings = { anthropicApiKey: 'a', openaiApiKey: 'o', xaiApiKey: 'x', googleApiKey: 'g' };
/** With a memory of its own for what was refused. */
export const connect = () =>
  createProviderClients({ getSettings: () => settings, baseUrls: provider.baseUrls }).playRound;
export const playRound = connect();

export const MODELS = [
  ['claude-sonnet-5', 'anthropic', 'signed'],
  ['gpt-5.5', 'openai', undefined],
  ['gpt-6-astra', 'openai', 'sealed'],
  ['grok-4.5', 'xai', undefined],
  ['gemini-3.8-flash', 'google', 'signed'],
  ['seeing.gguf', { baseURL: provider.baseUrls.openai }, undefined],
] as const;

export const PNG = {
  type: 'image',
  source: { type: 'base64', media_type: 'image/png', data: 'iVBORw0KGgo=' },
} as const;
const TOOLS = [
  {
    name: 'fs-read',
    description: 'Reads',
    parameters: { type: 'object', properties: { path: { type: 'string' } } },
  },
  { name: 'look', description: 'Looks', parameters: { type: 'object', properties: {} } },
];

export const ask = (model: string, request: Partial<RoundRequest> = {}): RoundRequest => ({
  model,
  system: 'Be brief.',
  messages: [{ role: 'user', content: 'Read a.md' }],
  tools: TOOLS,
  maxTokens: 1000,
  ...request,
});
export const sent = (index = -1) => provider.requests.at(index)!.body;
