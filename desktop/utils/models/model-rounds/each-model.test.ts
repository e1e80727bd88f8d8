/*
 * Plays scripted rounds with each cloud model in the catalogue that has no successor and paints no
 * pictures, and with some further ids, to see that no mix of wishes leads to a refused request.
 * Every model goes through a tool call and its follow-up, through JSON with and without a schema,
 * and through a short text. Two more tests settle what happens where a model has no JSON mode or
 * takes no tools.
 */
import { expect, test } from 'vitest';
import { CLOUD_PROVIDERS, type CloudProvider, PROVIDERS } from '#shared/models/catalog.js';
import type { ModelFacts } from '#shared/models/providers/model-facts.js';
import { ask, playRound, provider } from './test-rounds.js';

const PAINTERS = /image|imagen|dall-e|banana/;
const UNKNOWN: Partial<Record<CloudProvider, string[]>> = {
  openai: ['gpt-7', 'gpt-6.4-terra'],
  anthropic: ['claude-opus-6', 'claude-sonnet-5-7'],
  google: ['gemini-4-carbon'],
  xai: ['grok-5'],
};

const MODELS = CLOUD_PROVIDERS.flatMap((name) => {
  const models = Object.entries<ModelFacts>(PROVIDERS[name].models);
  const lasting = models.filter(([id, { successor }]) => !successor && !PAINTERS.test(id));
  return [...lasting.map(([id]) => id), ...(UNKNOWN[name] ?? [])].map((id) => [id, name] as const);
});

const SCHEMA = {
  type: 'object',
  properties: { city: { type: 'string' } },
  required: ['city'],
  additionalProperties: false,
};

test.each(MODELS)('%s refuses nothing that it is sent, whatever was wished for', async (model, name) => {
  const wishes = [
    {},
    { thinking: 'shown', effort: 'high', temperature: 0.3, maxTokens: 64_000 },
    { toolChoice: 'any', thinking: 'hidden' },
  ] as const;
  for (const wish of wishes) {
    const request = ask(model, wish);
    provider.reply([{ thinking: 'Hm.' }, { tool: 'look' }]);
    const answer = await playRound(name, request);
    const results = [{ call: answer.toolCalls[0]!, result: 'A sign' }];
    provider.reply('A sign.');
    const messages = [...request.messages, { answer, results }];
    // The tools stay in the request while `none` forbids calling them, so a model has to take
    // both, along with its own earlier call.
    const next = await playRound(name, { ...request, messages, toolChoice: 'none' });
    expect(next.texts).toEqual(['A sign.']);
  }
  for (const json of [{}, { schema: SCHEMA }]) {
    for (const thinking of ['hidden', undefined] as const) {
      const { texts } = await playRound(name, ask(model, { json, thinking, temperature: 0.3 }));
      expect(JSON.parse(texts.join(''))).toEqual(json.schema ? { city: 'Example' } : {});
    }
  }
  // It may be told to think less for a short text.
  provider.reply('A sign.');
  const { texts } = await playRound(name, ask(model, { tools: [], maxTokens: 300 }));
  expect(texts).toEqual(['A sign.']);
});

test('where a model has no JSON mode, what it writes around its JSON stays out', async () => {
  provider.reply('Here it is:\n```json\n{ "city": "Bern" }\n```');
  const answer = await playRound('openai', ask('gpt-5.4-pro', { json: { schema: SCHEMA } }));
  // The value is parsed and written anew, so the spaces inside the braces go along with the fence
  // and the sentence.
  expect(answer.texts).toEqual(['{"city":"Bern"}']);
  expect(provider.requests).toMatchObject([{ path: '/v1/responses' }]);
  expect(provider.requests[0]?.body.instructions).toContain(JSON.stringify(SCHEMA));
});

test('a model that takes no tools is asked where there are none, and else its kin, who is named', async () => {
  const model = 'grok-4.20-multi-agent-0309';
  expect(await playRound('xai', ask(model, { tools: [] }))).toMatchObject({ model });
  // Without the override, `ask` brings tools along, so the other model plays this round and the
  // answer carries its id.
  expect(await playRound('xai', ask(model))).toMatchObject({ model: 'grok-4.20-0309-reasoning' });
});
