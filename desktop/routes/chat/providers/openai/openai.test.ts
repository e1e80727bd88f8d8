import { beforeEach, expect, test } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { startChatServer } from '../../chat-test-server.js';

const ran: string[] = [];
const chat = await startChatServer({
  'memory-search': () => ({ results: [] }),
  'web-search': () => ({ results: [] }),
  'list-ingested-documents': () => ({ documents: [] }),
  write_file_content: () => ran.push('write_file_content'),
});
const { provider, settings, usageRecords } = chat;
const crowded = await startChatServer(
  Object.fromEntries(Array.from({ length: 130 }, (_, index) => [`tool-${index}`, () => ({})])),
);

beforeEach(() => {
  settings.openaiModel = 'gpt-5.5';
  provider.reset();
  for (const list of [ran, usageRecords]) list.length = 0;
});

const messages = [
  { role: 'system', content: 'Rhyme.' },
  { role: 'user', content: 'What did we plan?' },
];
const send = (path: string, body: JsonRecord = {}) => chat.post(path, { messages, ...body });
const stream = (path: string, body: JsonRecord = {}) => chat.stream(path, { messages, ...body });
const messagesOf = (index = -1) => provider.requests.at(index)?.body.messages as JsonRecord[];

test.each(['/gpt-chat', '/grok-chat'])(
  '%s asks no more after three further rounds of tools',
  async (path) => {
    provider.reply([{ tool: 'memory-search' }]);
    for (let round = 0; round < 5; round++) provider.reply([{ tool: 'web-search' }]);
    const { body } = await send(path);
    expect(provider.requests).toHaveLength(4);
    expect(body.processedTurns.at(-1).content).toBe(
      'memory-search status=success | web-search status=success | web-search status=success | web-search status=success (max rounds reached)',
    );
  },
);

test('a call with unfinished arguments never reaches the tool', async () => {
  const unfinished = [{ tool: 'write_file_content', arguments: '{"path":"a' }];
  const error = expect.stringMatching(/^Malformed JSON arguments: .+/);
  for (const path of ['/gpt-chat', '/grok-chat']) {
    provider.reply(unfinished);
    const { body } = await send(path);
    expect(body.processedTurns[0]).toMatchObject({ toolArgs: {}, toolResult: { error }, status: 'error' });
    expect(messagesOf().at(-1)?.content).toContain('Malformed JSON arguments');

    provider.reply(unfinished);
    const events = await stream(`${path}/stream`);
    const result = events.find(({ type }) => type === 'tool-result');
    expect(result).toMatchObject({ result: { error }, status: 'error' });
  }
  expect(ran).toEqual([]);
});

test.each(['gpt-5.5', 'gpt-6-astra'])('a stream of %s says why there is no answer', async (model) => {
  settings.openaiModel = model;
  provider.refuse();
  provider.reply([{ thinking: 'Hm.' }], { outOfTokens: true });
  for (const reason of ['I cannot help with that.', 'used up its output limit']) {
    const [, , notice, done] = await stream('/gpt-chat/stream');
    const text = expect.stringContaining(reason);
    expect(notice).toEqual({ type: 'assistantText', text, notice: true });
    // It is shown, but it is not remembered as the answer.
    expect(done.result.text).toBe('');
  }
});

test('listed documents come with a tip, which is no part of the answer', async () => {
  provider.reply([{ tool: 'list-ingested-documents' }]);
  provider.reply([]);
  const events = await stream('/gpt-chat/stream');
  expect(events.slice(2, 5)).toMatchObject([
    { type: 'tool-start' },
    { type: 'assistantText', text: expect.stringMatching(/^Tip: To read a listed document/) },
    { type: 'tool-result' },
  ]);
  expect(events.at(-1).result.text).toBe('');
});

test('a stream with tools asks for files to be written, after all other instructions', async () => {
  await stream('/grok-chat/stream');
  await stream('/grok-chat/stream', { toolMode: 'none' });
  const [withTools, without] = [0, 1].map((index) => messagesOf(index)[0]?.content);
  expect(withTools).toMatch(/^Current date .*You are Grok .*\n\nRhyme\.\n\nIMPORTANT: When writing code/s);
  expect(without).toMatch(/Rhyme\.$/);
});

test('a model that answers only through the Responses interface works with tools like any other', async () => {
  // Its thoughts have to come back with the results.
  provider.reply([{ thinking: 'Hm.' }, { tool: 'memory-search' }, { tool: 'web-search' }]);
  provider.reply('We planned a trip.');
  const { body } = await send('/gpt-chat', { model: 'gpt-5.6-sol' });
  expect(provider.requests.map(({ path }) => path)).toEqual(['/v1/responses', '/v1/responses']);
  expect(JSON.stringify(provider.requests[1]?.body)).toContain('"encrypted_content":"sealed"');
  expect(body.processedTurns.at(-1).content).toBe('We planned a trip.');
  expect(body.context.model).toBe('gpt-5.6-sol');
  expect(usageRecords).toMatchObject([{ model: 'gpt-5.6-sol' }, { model: 'gpt-5.6-sol' }]);
});

test('with more tools than the provider takes it answers all the same, and says what it lacked', async () => {
  const notice = expect.stringMatching(/^GPT takes 128 .* without tool-128, tool-129\./);
  crowded.provider.reply('We planned a trip.');
  const { status, body } = await crowded.post('/gpt-chat', { messages });
  expect([status, body.notice]).toEqual([200, notice]);
  for (const path of ['/gpt-chat/stream', '/chat/stream']) {
    crowded.settings.preferredModel = 'gpt-5.5';
    crowded.provider.reply('We planned a trip.');
    const events = await crowded.stream(path, { messages });
    expect(events).toContainEqual({ type: 'assistantText', text: notice, notice: true });
    expect(events.at(-1).result.text).toBe('We planned a trip.');
  }
});
