/*
 * Runs the roundtable routes on a test server against a fake model provider. Most tests queue
 * replies or failures per provider, send a request, and then look at the answer, at the requests
 * the provider received, and often at what transcripts and memory kept. The provider is reset
 * before each test, but the server, its memory and its transcript folder are shared by all, so
 * some tests lean on their place in the file.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { readNdjson } from '#shared/values/ndjson.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { startTestServer } from '../../server/test-server.js';
import { type FakeRequest, startFakeProvider } from '../../testing/fake-provider.js';
import { callLumoraStream } from '../../utils/canvas/roundtable/synthesis/synthesis-calls.js';

const provider = await startFakeProvider();
afterAll(provider.stop);
// The fake's addresses go into the environment before the server starts, so model calls end up
// there and not at the real services.
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
/**
 * There is no Google key, so Gemini fails in the tests that ask for it; the preferred model makes
 * Claude write the synthesis.
 */
const settings = { anthropicApiKey: 'a', openaiApiKey: 'o', preferredModel: 'claude-sonnet-5' };
const server = await startTestServer({ settings });
const folder = join(server.profileDir, 'roundtable_runs');

// Tests count and index the provider's requests, so each has to start from none.
beforeEach(() => provider.reset());

const toClaude = { to: 'anthropic' };
const toGpt = { to: 'openai' };
const question = { message: 'Row or sail?', chatHistory: [{ role: 'user', content: 'Row or sail?' }] };
const asked = (name: string) => provider.requests.filter((request) => request.provider === name);
const bodyOf = (request?: FakeRequest) => JSON.stringify(request?.body);

async function stream(roundtableConfig: JsonRecord, more: JsonRecord = {}) {
  const response = await server.request('/roundtable/stream', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ ...question, ...more, roundtableConfig }),
  });
  // biome-ignore lint/suspicious/noExplicitAny: each test says what it expects
  const events: any[] = [];
  for await (const event of readNdjson(response.body!)) events.push(event);
  return events;
}

test('a streamed roundtable tells every answer, ends in a synthesis and leaves a transcript', async () => {
  // Claude needs four replies: one for each of two rounds as a participant, then the summary and
  // the perspective as orchestrator. GPT needs two, one per round.
  for (const text of ['Sail.', 'Still sail.', 'They agree.', 'You like to row.'])
    provider.reply(text, toClaude);
  for (const text of ['Row.', 'Sail, then.']) provider.reply(text, toGpt);
  const config = { claude: true, gpt: true, gemini: true, toolMode: 'none', followUps: 1 };
  const events = await stream(config);

  // Three models in two rounds make six model events; Gemini counts although it has no key.
  expect(events.map(({ type }) => type)).toEqual(['start', ...Array(6).fill('model'), 'done']);
  expect(events[0].models).toEqual(['gpt', 'claude', 'gemini']);
  const done = events.at(-1);
  // What lies between start and done are the model events, and done must repeat their results in
  // the same order.
  expect(done.roundtableResults).toEqual(events.slice(1, -1).map(({ result }) => result));
  expect(done.roundtableResults).toEqual(
    expect.arrayContaining([
      expect.objectContaining({
        provider: 'anthropic',
        model: 'claude-sonnet-5',
        text: 'Sail.',
        thread: [{ type: 'assistantText', role: 'model', text: 'Sail.' }],
      }),
      expect.objectContaining({
        provider: 'google',
        text: expect.stringMatching(/^Error: Google API key required/),
        thread: [],
      }),
    ]),
  );
  // toBe fixes the whole text: header, summary, rule and perspective. The six results include
  // Gemini's two errors.
  expect(
    done.response,
  ).toBe(`Enhanced Lumora (orchestrator: anthropic/claude-sonnet-5) synthesized 6 result(s):

## Roundtable Synthesis

They agree.

---

## Lumora Perspective

You like to row.`);
  expect(done.costBreakdown.roundtableModels).toBeCloseTo(0.012);
  // In the second round, everybody has heard the first.
  expect(bodyOf(asked('openai')[1])).toContain('- anthropic/claude-sonnet-5: Sail.');

  const { body: run } = await server.get(`/roundtable/transcripts/${done.runId}`);
  expect(run).toMatchObject({
    runId: done.runId,
    config: { roundtableConfig: config, synthesisDepth: 'basic' },
    input: question,
    results: done.roundtableResults,
    synthesis: done.response,
  });
  const { body: list } = await server.get('/roundtable/transcripts?limit=1');
  expect(list).toMatchObject({
    count: 1,
    transcripts: [{ runId: done.runId, modelCount: 6, message: 'Row or sail?' }],
  });

  // The prompts quote models, whose words must not be remembered as the user's.
  const content =
    'User: Row or sail?\n\nAssistant: ## Roundtable Synthesis\n\nThey agree.\n\n---\n\n## Lumora Perspective\n\nYou like to row.';
  const path = '/memory-search?q=e&mode=substring&meta=1';
  // Polls because the turn can reach memory after the stream has ended. toMatchObject also
  // compares the array's length, and "e" occurs in nearly any text, so this holds only while no
  // earlier test has stored a turn.
  await expect.poll(async () => (await server.get(path)).body.results).toMatchObject([{ content }]);
});

test('a question to a whole table is remembered as one, in the words of the user', async () => {
  provider.reply('Claude would rather sail there.', toClaude);
  provider.reply('GPT would rather row there.', toGpt);
  // The time stamp in front of the words must not turn up in what is remembered.
  const chatHistory = [{ role: 'user', content: '[2027-01-02 09:21] Row or sail?' }];
  const place = { currentGraphId: 'boats', threadId: 't' };
  const config = { claude: true, gpt: true, toolMode: 'none' };
  const done = (await stream(config, { ...place, chatHistory })).at(-1);
  // A second request brings the finished answers for a synthesis alone, in the same graph and
  // thread; it must not add a second question.
  await server.post('/roundtable', {
    ...{ ...question, ...place, roundtableConfig: config, synthesisOnly: true },
    roundtableResults: done.roundtableResults,
  });
  const read = async () => (await server.get('/past-conversations/boats')).body.messages ?? [];
  await expect.poll(async () => (await read()).length).toBe(4);
  const [asked, ...answers] = await read();
  // The question is shown once but carries three ids, as many as there are answers; 1 + 3 makes
  // the 4 awaited above.
  expect(asked).toMatchObject({ isUser: true, text: 'Row or sail?', ids: { length: 3 } });
  expect(answers.map(({ isUser }: { isUser: boolean }) => isUser)).toEqual([false, false, false]);
  const { conversations } = (await server.get('/past-conversations')).body;
  expect(conversations).toMatchObject([{ id: 'boats', opening: 'Row or sail?', questionCount: 1 }]);
  const { results } = (await server.get('/memory-search?q=rather&mode=substring&meta=1')).body;
  for (const { content } of results) expect(content).toMatch(/^User: Row or sail\?\n/);
});

test('who reads along gets the words of all, and nothing begins after Stop', async () => {
  const config = { claude: true, gpt: true };
  provider.reply('Sail, and mind the wind.', toClaude);
  provider.reply('Row.', toGpt);
  provider.reply('They agree.', toClaude);
  provider.reply('You like to row.', toClaude);
  const events = await stream(config, { wantsPieces: true });
  // A speaker's words can be spread over many events; joined, they must give the full text.
  const wordsOf = (speaker: string) =>
    events.flatMap((event) => (event.speaker === speaker ? [event.text] : [])).join('');
  expect(wordsOf('anthropic')).toBe('Sail, and mind the wind.');
  expect(wordsOf('openai')).toBe('Row.');
  expect(events.at(-1).response).toContain(wordsOf('synthesis'));

  provider.reset();
  provider.reply('Sail.', toClaude);
  // The sentence has 19 characters with its blank, so 200 of them make 3800; with the pauses GPT
  // is still talking when the stop arrives.
  provider.reply('To row is to know. '.repeat(200), { ...toGpt, pauseMs: 5 });
  const run = stream({ ...config, followUps: 1 }, { wantsPieces: true, turnId: 't1' });
  await vi.waitUntil(() => provider.requests.length === 2);
  // Both participants have asked by now. The extra 200 ms give Claude time to finish and GPT time
  // to say its first words, as both are expected below.
  await new Promise((resolve) => setTimeout(resolve, 200));
  await server.post('/chat/answers/stop', { turnId: 't1' });
  const done = (await run).at(-1);
  expect(done).toMatchObject({ type: 'done', stopped: true, response: '' });
  expect(done.roundtableResults).toMatchObject([
    { text: 'Sail.' },
    { text: expect.stringMatching(/^To row/), error: 'Stopped' },
  ]);
  // Still the two requests of the first round: neither the follow-up round nor the synthesis was
  // begun.
  expect(provider.requests).toHaveLength(2);
  const remembered = async () =>
    (await server.get('/memory-search?q=To%20row%20is&mode=substring&meta=1')).body.results;
  await expect
    .poll(remembered)
    .toMatchObject([{ content: expect.stringContaining('The user stopped this answer') }]);
});

test('in a discussion each model answers the others, at most twice', async () => {
  const search = { tool: 'memory-search', arguments: { query: 'boats' } };
  // One character above the 300 that are quoted to the others, so the cut shows in Claude's second
  // round.
  provider.reply('x'.repeat(301), toGpt);
  // An array stands for one reply with text and a tool call; Claude then needs another reply for
  // the same round.
  provider.reply(['Let me look.', search], toClaude);
  provider.reply('Sail.', toClaude);
  provider.reply(['And again.', search], toClaude);
  provider.reply('You own a dinghy.', toClaude);
  const { body } = await server.post('/roundtable/run', {
    ...question,
    roundtableConfig: { claude: true, gpt: true, toolMode: 'prefer', followUps: 5, synthesisMode: 'neutral' },
  });
  const [gpt, claude] = body.roundtableResults;
  // Five follow-ups were asked for, but only two are made: with the opening round that is three
  // thread entries for GPT.
  expect(gpt).toMatchObject({ model: 'gpt-5.4', thread: [{}, {}, {}] });
  // What is said before a tool runs is not yet the answer.
  expect(claude).toMatchObject({
    text: 'Sail.',
    thread: [
      { role: 'model', text: 'Let me look.' },
      { type: 'toolCall', name: 'memory-search', status: 'success' },
      { role: 'model', text: 'Sail.' },
      { role: 'model', text: 'And again.\n\nYou own a dinghy.' },
      {},
    ],
  });
  // Claude's requests are round one, the continuation after its tool, and then round two, so the
  // middle one is skipped.
  const [first, , second] = asked('anthropic').map(bodyOf);
  expect(first).toContain('You are participating in a multi-model roundtable.');
  // The body is JSON text, where a line break is written as a backslash and n; hence the doubled
  // backslash.
  expect(second).toContain(`(round 1):\\nopenai/gpt-5.4: ${'x'.repeat(300)}…`);
  expect((await server.get(`/roundtable/transcripts/${body.runId}`)).body.config.rounds).toBe(3);
});

test('who cannot answer is left out, and without a synthesis the answers stand for themselves', async () => {
  provider.reply('Row.', toGpt);
  // Claude is not at the table here but still writes the synthesis, so this failure hits the
  // summary.
  provider.fail(400, 'Out of order', toClaude);
  const { status, body } = await server.post('/enhanced-lumora-chat', {
    ...question,
    roundtableConfig: { gpt: true, gemini: true, local: true },
  });
  expect(status).toBe(200);
  expect(body.roundtableResults).toMatchObject([
    { text: 'Row.' },
    { text: '', thread: [], error: expect.stringMatching(/^Google API key required/) },
    { provider: 'local', model: 'local', text: expect.stringMatching(/^Error: No local model downloaded/) },
  ]);
  expect(body.response).toMatch(
    /could not be generated\*\* \(reason: summary failed: .*Out of order.*\n• openai\/gpt-5\.4: Row\.\n/s,
  );
  expect(body.synthesisError).toContain('Out of order');
});

test('a synthesis that breaks off is never shown as whole', async () => {
  const results = [{ provider: 'openai', model: 'gpt-6', text: 'Row.' }];
  // The summary succeeds; the perspective calls a tool and fails on the request after it. That
  // makes the three requests counted below.
  provider.reply('They row.', toClaude);
  provider.reply(['Let me look.', { tool: 'memory-search', arguments: { query: 'boats' } }], toClaude);
  provider.fail(400, 'Out of order', toClaude);
  const request = { ...question, synthesisOnly: true, roundtableResults: results };
  const { body } = await server.post('/roundtable/run', request);
  expect(body.response).toMatch(/They row\..*perspective generation failed \(.*Out of order/s);
  expect(body.response).not.toContain('Let me look.');
  expect(body).toMatchObject({ roundtableResults: results, costBreakdown: { total: 0.001 } });
  expect(provider.requests).toHaveLength(3);

  // Nor are those that were read along, neither of a participant nor of the whole table.
  provider.reply('Row. '.repeat(50), { ...toGpt, cutOff: true });
  provider.reply('They row. '.repeat(50), { ...toClaude, cutOff: true });
  const done = (await stream({ gpt: true }, { wantsPieces: true })).at(-1);
  // A participant's half answer is kept and marked with isHalf and an error, while the half
  // summary is dropped for a notice.
  expect(done.roundtableResults).toMatchObject([
    {
      text: expect.stringMatching(/^Row\./),
      isHalf: true,
      error: expect.stringContaining('Connection error'),
    },
  ]);
  expect(done.response).toContain('Synthesis could not be generated');
  expect(done.response).not.toContain('They row.');
});

test.each([
  ['Which oar?', 'User: Which oar?\n\nAssistant: '],
  // What the canvas sends when nothing tells the question any more.
  ['Review the following model responses', 'Assistant: '],
])(
  'of a roundtable about "%s" the last synthesis is remembered, without any notice',
  async (message, start) => {
    const results = [{ provider: 'openai', model: 'gpt-6', text: `Ash, for "${message}"` }];
    const synthesize = () =>
      server.post('/roundtable/run', { message, synthesisOnly: true, roundtableResults: results });
    const remembered = async () => {
      const found = (await server.get('/memory-search?q=%23%23%20Roundtable%20Synthesis&mode=substring'))
        .body;
      const contents = found.map(({ content }: { content: string }) => content);
      // The messages have 10 and 36 characters, and that number goes into the replies, so each of
      // the two cases finds its own memories on the shared server.
      return contents.filter((content: string) => content.includes(`like ${message.length}`));
    };
    provider.reply(`They like ${message.length} of ash.`, toClaude);
    provider.fail(400, 'Out of order', toClaude);
    // The reader sees the notice about the failed perspective, but memory must hold the summary
    // alone.
    expect((await synthesize()).body.response).toContain('Lumora perspective generation failed');
    const summary = `${start}## Roundtable Synthesis\n\nThey like ${message.length} of`;
    await expect.poll(remembered).toEqual([`${summary} ash.`]);

    provider.reply(`They like ${message.length} of pine.`, toClaude);
    provider.reply('So do I.', toClaude);
    await synthesize();
    // The array must again have one entry: the second synthesis takes the place of the first, and
    // ash gives way to pine.
    await expect.poll(remembered).toEqual([`${summary} pine.\n\n---\n\n## Lumora Perspective\n\nSo do I.`]);
  },
);

test('a stored roundtable gets a new synthesis, and stays as it was', async () => {
  await mkdir(folder, { recursive: true });
  const file = join(folder, 'rt_1_old.json');
  const results = [{ provider: 'xai', model: 'grok-3', text: 'Swim.', thread: [] }];
  const stored = JSON.stringify({ runId: 'rt_1_old', input: question, config: {}, results });
  await writeFile(file, stored);
  // Needed by the cases of the next test, which expect a 500 for a file that cannot be parsed.
  await writeFile(join(folder, 'rt_2_broken.json'), '{');
  provider.reply('They swim.', toClaude);
  provider.reply([{ tool: 'memory-search', arguments: { query: 'boats' } }], toClaude);
  provider.reply('So do I.', toClaude);

  const { body } = await server.post('/roundtable/rerun', { runId: 'rt_1_old' });
  expect(body).toMatchObject({
    response: expect.stringContaining('They swim.'),
    synthesisToolCalls: [{ name: 'memory-search', args: { query: 'boats' }, status: 'success' }],
    roundtableResults: results,
  });
  expect(body.runId).not.toBe('rt_1_old');
  // Compared as text, so even rewriting the same data in another format would fail.
  expect(await readFile(file, 'utf8')).toBe(stored);
  expect(bodyOf(provider.requests[0])).toContain('1. xai/grok-3 → Swim.');
});

// An id that leads out of the folder is answered just like an unknown one.
test.each([
  [{}, 400, 'Missing runId'],
  [{ runId: 'rt_0_none' }, 404, 'Transcript not found'],
  [{ runId: '../profile/settings' }, 404, 'Transcript not found'],
  [{ runId: 'rt_2_broken' }, 500, 'Failed to rerun transcript'],
])('running %j again: %i %s', async (body, status, error) => {
  expect(await server.post('/roundtable/rerun', body)).toMatchObject({ status, body: { error } });
});

test.each([
  [{ local: true, synthesisDepth: 'iterative' }, 0.007],
  [{ gpt: true, grok: true, synthesisDepth: 'deep' }, 0.0096],
])('a roundtable of %j will cost about %d dollars', async (roundtableConfig, total) => {
  const { body } = await server.post('/roundtable/estimate', { roundtableConfig });
  // At the default of two digits a difference below 0.005 passes, and 0.007 and 0.0096 would be
  // taken for each other; six digits tell them apart.
  expect(body.total).toBeCloseTo(total, 6);
});

// Stands last: the server may still be at work on the request when nobody waits for it any more.
test('a synthesis that takes too long is given up', async () => {
  // The reply waits 1000 ms and the call allows 1 ms. The timeout must come back as a result with
  // ok false, not as a thrown error.
  provider.reply('Too late', { ...toClaude, delayMs: 1000 });
  const place = { graphId: null, projectId: null };
  expect(await callLumoraStream({ system: 's', user: 'u', place, timeoutMs: 1 })).toMatchObject({
    ok: false,
    error: 'timeout',
  });
});
