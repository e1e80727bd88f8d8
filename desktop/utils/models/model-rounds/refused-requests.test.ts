import sharp from 'sharp';
import { expect, test } from 'vitest';
import { ask, connect, MODELS, PNG, playRound, provider, sent } from './test-rounds.js';

const ORDINARY = {
  type: 'object',
  properties: { at: { $ref: '#/$defs/place' }, when: { anyOf: [{ type: 'string' }, { type: 'null' }] } },
  $defs: { place: { type: 'string' } },
};
const UNUSABLE = {
  type: 'object',
  properties: { at: { $ref: '#/$defs/nowhere' } },
  anyOf: [{ required: ['at'] }],
};

test.each(MODELS)('one tool that %s does not take costs no answer and no other tool', async (model, name) => {
  const tools = [
    { name: 'unusable', parameters: UNUSABLE },
    { name: 'also-unusable', parameters: UNUSABLE },
    { name: 'ordinary', parameters: ORDINARY },
  ];
  const playRound = connect();
  for (const requests of [3, 4]) {
    await playRound(name, ask(model, { tools }));
    expect(provider.requests).toHaveLength(requests);
    expect(JSON.stringify(sent())).toContain('#/$defs/place');
    expect(JSON.stringify(sent())).not.toContain('unusable');
  }
});

test.each([
  ['claude-3-5-sonnet-20241022', 'anthropic', 8192],
  ['gpt-4o', 'openai', 16_384],
] as const)('%s is asked for no longer answer than it can give', async (model, name, limit) => {
  await playRound(name, ask(model, { maxTokens: 64_000 }));
  expect(sent()).toMatchObject({ max_tokens: limit });
});

test('a model that sees nothing answers without the pictures of tools, and refuses those of the user', async () => {
  const request = ask('grok-2');
  const playRound = connect();
  provider.reply([{ tool: 'look' }]);
  const answer = await playRound('xai', request);
  const results = [{ call: answer.toolCalls[0]!, result: 'A sign', images: [PNG] }];
  const messages = [...request.messages, { answer, results }];
  for (const requests of [3, 4]) {
    await playRound('xai', { ...request, messages });
    expect(provider.requests).toHaveLength(requests);
    expect(JSON.stringify(sent())).toContain('A sign');
  }
  const shown = { ...request, messages: [{ role: 'user', content: [PNG] }] };
  await expect(playRound('xai', shown)).rejects.toThrow('not supported by this model');
});

test.each(MODELS)('%s hears that a tool does not exist, whatever it was called', async (model, name) => {
  provider.reply(['Hm.', { tool: 'functions.look at' }]);
  const request = ask(model);
  const answer = await playRound(name, request);
  const results = [{ call: answer.toolCalls[0]!, result: 'No such tool' }];
  const next = await playRound(name, { ...request, messages: [...request.messages, { answer, results }] });
  expect(next.stopReason).not.toBe('refused');
  expect(JSON.stringify(sent())).toContain('No such tool');
});

test.each(MODELS)('%s goes on after a turn that left nothing', async (model, name) => {
  const messages = [
    { role: 'user', content: 'Hello' },
    ...['', ' \n', null, []].map((content) => ({ role: 'assistant', content })),
    { role: 'user', content: [{ type: 'text', text: '' }, PNG] },
  ];
  provider.reply('A sign.');
  expect((await playRound(name, ask(model, { messages }))).texts).toEqual(['A sign.']);
});

test.each([
  ['claude-sonnet-5', 'anthropic', 400, { details: { error_code: 'image_dimensions_too_large' } }],
  ['claude-sonnet-5', 'anthropic', 413, { type: 'request_too_large' }],
  ['gemini-3.8-flash', 'google', 400, { message: 'Request payload size exceeds the limit: 20971520 bytes.' }],
] as const)(
  'pictures that %s takes one by one are made small where they are too much together',
  async (model, name, status, error) => {
    const photo = await sharp({ create: { width: 3000, height: 2000, channels: 3, background: 'teal' } })
      .jpeg()
      .toBuffer();
    const source = { type: 'base64', media_type: 'image/jpeg', data: photo.toString('base64') };
    provider.replyRaw({ error }, { status });
    provider.reply('All teal.');
    const messages = [{ role: 'user', content: [{ type: 'image', source }] }];
    expect((await playRound(name, ask(model, { messages }))).texts).toEqual(['All teal.']);
    const [, data = ''] = /"data":"([^"]+)"/.exec(JSON.stringify(sent())) ?? [];
    expect(await sharp(Buffer.from(data, 'base64')).metadata()).toMatchObject({ width: 1568 });
  },
);
