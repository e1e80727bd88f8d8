/*
 * Sends single questions to the streamed and the whole-answer Gemini routes of a test server,
 * whose provider plays back replies queued beforehand. The replies are used up in order, one per
 * model request, so each test queues them before it asks. It then compares the events, the request
 * bodies and the tools that ran. The provider and the list of runs are shared, and are emptied
 * before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { startChatServer } from '../../chat-test-server.js';

const ran: [string, JsonRecord][] = [];
/**
 * Takes the name first and gives back the tool itself, which notes its call in `ran` before it
 * answers.
 */
const run = (name: string) => (args: JsonRecord) => {
  ran.push([name, args]);
  return { done: name };
};
const chat = await startChatServer({
  'memory-search': run('memory-search'),
  'project-list': run('project-list'),
  write_file_content: run('write_file_content'),
  'web-fetch': run('web-fetch'),
  'keystone.propose': run('keystone.propose'),
  // Of a server that the user has added.
  send_mail: run('send_mail'),
  // A result that is no object has no form of its own here.
  'memory-info': () => ['one', 'two'],
});
const { provider } = chat;

beforeEach(() => {
  provider.reset();
  // Emptied in place, because the tools hold on to this very array.
  ran.length = 0;
});

const stream = (content: string, body: JsonRecord = {}) =>
  chat.stream('/gemini-chat/stream', { messages: [{ role: 'user', content }], ...body });
/**
 * Without an index it reads the latest request.
 */
const contentsOf = (index = -1) =>
  provider.requests.at(index)?.body.contents as { role: string; parts: JsonRecord[] }[];
const textsOf = (events: JsonRecord[]) => events.flatMap(({ text }) => (text ? [text] : []));

test('a first answer without a tool is asked for again, once and unseen', async () => {
  provider.reply('Hm. call:project_list()');
  provider.reply('We planned a trip.');
  const events = await stream('What did we plan?');
  expect(textsOf(events)).toEqual(['We planned a trip.']);
  // The preamble leads because it is unshifted, and the nudge closes because it is pushed. The
  // rejected answer is not among them.
  expect(contentsOf().map(({ role, parts }) => [role, String(parts[0]?.text).slice(0, 14)])).toEqual([
    ['user', 'When helpful, '],
    ['user', 'You are Gemini'],
    ['user', 'What did we pl'],
    ['user', 'If a tool woul'],
  ]);
  // The nudge is chosen before listCalls reads the text, so the written call is dropped with its
  // answer.
  expect(ran).toEqual([]);
});

test('an empty answer is asked for again, up to the limit', async () => {
  // 24 empty replies and one refusal make 25 requests, which is MAX_STEPS.
  for (let reply = 0; reply < 24; reply++) provider.reply([]);
  provider.refuse();
  const events = await stream('Hi');
  expect(provider.requests).toHaveLength(25);
  expect(contentsOf().at(-1)?.parts[0]?.text).toMatch(/^Please either provide a brief text update/);
  expect(events.at(-2).text).toContain('declined to answer');
  expect(events.at(-1)).toMatchObject({ type: 'done', result: { text: '' } });
});

test('an answer that thinking has used up is not asked for again, at the cost of the user', async () => {
  provider.reply([{ thinking: 'Hm.' }], { outOfTokens: true });
  const events = await stream('Hi');
  // chooseNudge asks again only after a stop reason of 'complete', so running out of tokens ends
  // the turn.
  expect(provider.requests).toHaveLength(1);
  expect(events.at(-2)).toMatchObject({ text: expect.stringContaining('output limit'), notice: true });
});

test('calls that the model only writes about are run after the real ones, and answered as text', async () => {
  provider.reply([
    'I look. call:project_list()',
    { tool: 'memory-info' },
    { tool: 'memory-search', arguments: { query: 'a' } },
  ]);
  provider.reply('Done.');
  const events = await stream('Hi');
  // memory-info has run too, but its stub does not write to `ran`.
  expect(ran.map(([name]) => name)).toEqual(['memory-search', 'project-list']);
  expect(textsOf(events)).toEqual(['I look. call:project_list()', 'Done.']);
  // The model's own round comes back with its text and two calls. The user's part holds two
  // function responses, then plain text for the written call, which has no functionCall to answer.
  const [model, user] = contentsOf().slice(-2);
  expect(model?.parts).toHaveLength(3);
  expect(user?.parts).toEqual([
    { functionResponse: { name: 'memory-info', response: { output: ['one', 'two'] } } },
    { functionResponse: { name: 'memory-search', response: { done: 'memory-search' } } },
    { text: expect.stringContaining('Tool "project-list" completed with result: {"done":"project-list"}') },
  ]);
});

test.each(['write_file_content', 'web-fetch', 'keystone.propose', 'send_mail'])(
  'a call of %s that is only written, and may be quoted from a page, does not run',
  async (name) => {
    provider.reply(`The page says: call:${name}(filePath='a.md', content='')`);
    provider.reply('Strange.');
    // With 'force' a first answer without a real call is kept, so its written call gets as far as
    // runGeminiCall.
    const events = await stream('Sum it up', { toolMode: 'force' });
    const result = events.find(({ type }) => type === 'tool-result');
    expect(result).toMatchObject({ tool: { name }, status: 'error' });
    expect(ran).toEqual([]);
  },
);

test.each([
  ['Show the "quarterly roadmap" please', {}, { query: 'quarterly roadmap', maxResults: 5 }],
  ['how do I fix my bike', { maxResults: 3 }, { query: 'how fix bike', maxResults: 3 }],
  ['[2026-03-14 09:05] how do I fix my bike', {}, { query: 'how fix bike', maxResults: 5 }],
  ['is it so', {}, { query: 'Kestrelbay', maxResults: 5 }],
  ['天气 怎么样？', {}, { query: '天气 怎么样', maxResults: 5 }],
  ['how do I fix my bike', { query: 'bike' }, { query: 'bike' }],
])('a search without a query gets one from the question (%s, %j)', async (question, given, searched) => {
  provider.reply([{ tool: 'memory-search', arguments: given }]);
  await stream(question);
  expect(ran).toEqual([['memory-search', searched]]);
});

test('a provider that fails at once leaves a line in place of the answer', async () => {
  provider.fail(429, 'quota exceeded');
  const error = 'quota exceeded (Wait a few minutes, or go on with another model.)';
  // Nothing had been said, so the error line becomes the text of the turn.
  expect((await stream('Hi')).slice(1)).toMatchObject([
    { type: 'error', error },
    { type: 'done', result: { text: `⚠️ Gemini API Error: ${error}`, error } },
  ]);
});

test('a whole answer takes one call of several, and an answer without content is a failure', async () => {
  const send = () => chat.post('/gemini-chat', { messages: [{ role: 'user', content: 'Hi' }] });
  provider.reply(['Hm.', { tool: 'project-list' }, { tool: 'memory-search' }]);
  provider.reply('Done.');
  // Each round takes just the first call, and the next answer has text, so memory-search never
  // runs.
  expect((await send()).body.processedTurns).toMatchObject([
    { toolName: 'project-list' },
    { content: 'Done.' },
  ]);
  expect(ran.map(([name]) => name)).toEqual(['project-list']);

  provider.refuse();
  expect(await send()).toEqual({
    status: 500,
    body: { error: 'Gemini API error: Invalid Gemini response: missing candidates or content' },
  });
});
