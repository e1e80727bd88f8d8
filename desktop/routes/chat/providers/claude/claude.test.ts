/*
 * Drives Claude's two routes, `/claude-chat` and its stream, against a fake provider. A test
 * queues replies, asks through `send` or `stream`, and then compares what the caller got with the
 * request bodies that reached the provider. The tests share `settings`, `provider` and `written`;
 * the first two are put back before each test, while `written` keeps what it has.
 */
import { beforeEach, expect, test } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { startChatServer } from '../../chat-test-server.js';

const written: JsonRecord[] = [];
const chat = await startChatServer({
  write_file_content: (args) => written.push(args),
  'memory-search': (args) => ({ results: [args] }),
  'fs-read': () => ({ error: 'No such file' }),
});
const { provider, settings } = chat;
/**
 * Copied before a test can change the settings. `Object.assign` later puts back only the keys that
 * this copy holds.
 */
const defaults = { ...settings, anthropicModel: 'claude-sonnet-5' };

beforeEach(() => {
  Object.assign(settings, defaults);
  provider.reset();
});

const user = (content: unknown) => ({ role: 'user', content });
const stream = (body: JsonRecord = {}) =>
  chat.stream('/claude-chat/stream', { messages: [user('What did we plan?')], ...body });
const send = (body: JsonRecord = {}) =>
  chat.post('/claude-chat', { messages: [user('What did we plan?')], ...body });
/**
 * The newest request by default. After a tool has run, that is the follow-up, which carries the
 * question at 0, the model's answer at 1 and the results last.
 */
const bodyOf = (index = -1) => provider.requests.at(index)?.body as JsonRecord & { messages: JsonRecord[] };

test('thoughts are shown to a user who wants them, and go back to the model', async () => {
  settings.anthropicShowThinking = true;
  provider.reply([{ thinking: 'A trip?' }, 'Let me', { thinking: 'Or two?' }, 'look.', { tool: 'fs-read' }]);
  provider.reply('No.');
  const events = await stream();
  // The events before these are `start` and `usage`. Thoughts and words are gathered from all
  // blocks of the answer, so the order in which they alternated is lost here.
  expect(events.slice(2, 4)).toEqual([
    { type: 'thinking', text: 'A trip?\n\nOr two?' },
    { type: 'assistantText', text: 'Let me\n\nlook.' },
  ]);
  expect(bodyOf().thinking).toEqual({ type: 'adaptive', display: 'summarized' });
  // The model gets its blocks back unjoined and in their first order, with the signature on the
  // thought.
  expect(bodyOf().messages[1]?.content).toMatchObject([
    { type: 'thinking', thinking: 'A trip?', signature: 'signed' },
    { type: 'text' },
    { type: 'thinking' },
    { type: 'text' },
    { type: 'tool_use' },
  ]);
});

test('a call that was cut short never reaches the tool', async () => {
  const error = 'Malformed JSON arguments: the answer ended in the middle of them';
  const script = () =>
    provider.reply([{ tool: 'write_file_content', arguments: '{"filePath":"a.md","content":"Half' }], {
      outOfTokens: true,
    });
  script();
  expect((await stream())[3]).toMatchObject({ type: 'tool-result', status: 'error', result: { error } });
  script();
  expect((await send()).body.processedTurns[0]).toMatchObject({ status: 'error', result: { error } });
  // Only the tool itself fills `written`. The error results alone would not prove this, as
  // half-written arguments can be closed to valid JSON and then run with half a text.
  expect(written).toEqual([]);
});

test('a stream says why there is no answer, or no more of it', async () => {
  provider.refuse('cyber');
  const [, , notice, done] = await stream();
  expect(notice.text).toContain('declined to answer this request (safety classifier, category: cyber)');
  expect(done).toMatchObject({ type: 'done', result: { text: '' } });

  // The words that came before the breakdown give no event: after `start` there is only the error,
  // with the key in it masked.
  provider.reply('We planned a trip.', { breakdown: 'Overloaded for anthropic-secret' });
  expect((await stream()).slice(1)).toEqual([
    { type: 'error', error: expect.stringMatching(/^Overloaded for \[key\] \(Wait a few minutes/) },
  ]);
});

test.each([
  ['claude-sonnet-5', false, { type: 'disabled' }],
  ['claude-opus-4-8', false, undefined],
  ['claude-haiku-4-5', true, undefined],
])('%s with thoughts shown: %s', async (model, isShown, thinking) => {
  Object.assign(settings, { anthropicModel: model, anthropicShowThinking: isShown });
  provider.reply([{ thinking: 'Hm.' }, 'Yes.']);
  // Each reply holds a thought, yet no `thinking` event may come, not even in the row that
  // switches thoughts on.
  expect((await stream()).map(({ type }) => type)).toEqual(['start', 'usage', 'assistantText', 'done']);
  expect(bodyOf().thinking).toEqual(thinking);
});

test('the results of one answer go back in one message, failures marked', async () => {
  provider.reply([
    { tool: 'memory-search', id: 'call_1' },
    { tool: 'fs-read', id: 'call_2' },
  ]);
  await stream();
  // Neither call has arguments, so `memory-search` echoes an empty record, which gives `[{}]`.
  // Only the failed result carries `is_error`.
  expect(bodyOf().messages.at(-1)).toEqual({
    role: 'user',
    content: [
      { type: 'tool_result', tool_use_id: 'call_1', content: '{"results":[{}]}' },
      { type: 'tool_result', tool_use_id: 'call_2', content: '{"error":"No such file"}', is_error: true },
    ],
  });
});

test('the large context is asked for in a header, and shown where it counts', async () => {
  settings.anthropicModel = 'claude-opus-4-7-1m';
  const [start, usage, , done] = await stream();
  expect(start.model).toBe('claude-opus-4-7-1m');
  expect(usage).toMatchObject({ model: 'claude-opus-4-7', contextVariant: '1m' });
  expect(done.result.model).toBe('claude-opus-4-7-1m');
  await send();
  // Covers the streamed and the plain request. The `-1m` ending is known to the caller only: the
  // provider gets the bare model name and the header instead.
  for (const { headers, model } of provider.requests) {
    expect([headers['anthropic-beta'], model]).toEqual(['context-1m-2025-08-07', 'claude-opus-4-7']);
  }
});

test('every system message reaches the model, in the one place for it', async () => {
  const messages = [
    { role: 'system', content: 'Rhyme.' },
    user('Hi'),
    { role: 'system', content: [{ type: 'text', text: 'Be brief.' }] },
  ];
  await send({ messages });
  // The plain route sends the system text as a string, the streamed one as a block with cache
  // control and the date in front. The `s` flag below lets the dots run across line breaks.
  expect(bodyOf().system).toMatch(/^You are Claude .*\n\nRhyme\.\n\nBe brief\.$/);
  expect(bodyOf().messages).toEqual([user('Hi')]);
  await stream({ messages });
  const [{ text, cache_control }] = bodyOf().system as [JsonRecord];
  expect(text).toMatch(/^Current date .*\n\nYou are Claude .*\n\nRhyme\.\n\nBe brief\.$/s);
  expect(cache_control).toEqual({ type: 'ephemeral', ttl: '1h' });
});

test('a call that was not run does not cost the answer', async () => {
  provider.reply(['Let me look.', { tool: 'tool' }, { tool: 'memory-search', id: 'real' }]);
  provider.reply('We planned a trip.');
  const { body } = await send();
  expect(body.processedTurns.map((turn: JsonRecord) => turn.content ?? turn.name)).toEqual([
    'Let me look.',
    'memory-search',
    'We planned a trip.',
  ]);
  // The call of `tool` got no result, so it must be missing from the answer that goes back, or the
  // provider would refuse the conversation.
  expect(bodyOf().messages[1]?.content).toMatchObject([{ type: 'text' }, { type: 'tool_use', id: 'real' }]);

  provider.reply([{ tool: 'memory-search' }]);
  provider.reply([{ tool: 'memory-search' }]);
  // `toMatchObject` also compares the lengths of arrays, so the call in the second reply must
  // leave no turn of its own.
  expect((await send()).body.processedTurns).toMatchObject([{ type: 'toolCall' }]);
});

test.each([
  [
    'claude-opus-4-8',
    { maxTokens: 40_000, adaptiveThinking: true, effort: 'xhigh' },
    { max_tokens: 40_000, stream: true, thinking: { type: 'adaptive' }, output_config: { effort: 'xhigh' } },
  ],
  [
    'claude-haiku-4-5',
    { maxTokens: 40_000, adaptiveThinking: true, effort: 'xhigh' },
    { max_tokens: 16_384 },
  ],
  ['claude-sonnet-5', { effort: 'extreme' }, { max_tokens: 16_384, thinking: { type: 'disabled' } }],
  // It always thinks, within the same limit as the answer.
  [
    'claude-fable-5',
    undefined,
    { max_tokens: 64_000, stream: true, fallbacks: [{ model: 'claude-opus-4-8' }] },
  ],
])('%s is asked for what it can do (%j)', async (model, genOptions, expected) => {
  expect((await send({ model, genOptions, toolMode: 'none' })).status).toBe(200);
  const { system: _system, messages: _messages, ...options } = bodyOf();
  // Compares all that is left of the body, so an option too many fails as well. Haiku, for
  // example, gets neither thinking nor effort, and 16_384 tokens where 40_000 were wanted; the
  // unknown effort `extreme` is left out.
  expect(options).toEqual({ model, ...expected });
});
