/*
 * Tests the routes for questions that models answer in the background. A question is posted, the
 * fake provider answers it, and the result is polled over HTTP until it is no longer running. The
 * server and its folder of stored queries are shared by the tests, so a test that counts or lists
 * has to reckon with what earlier ones left; one test plants files in that folder by hand.
 */
import { mkdir, readdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { startTestServer } from '../server/test-server.js';
import { startFakeProvider } from '../testing/fake-provider.js';

const provider = await startFakeProvider();
Object.assign(process.env, provider.env);
const api = await startTestServer({
  settings: { openaiApiKey: 'openai-secret', anthropicApiKey: 'anthropic-secret' },
});
const folder = join(api.host.shell.app.userDataDir, 'async_queries');
afterAll(() => provider.stop());
beforeEach(() => provider.reset());

/**
 * Checks the receipt as well, so a test that posts also proves that the id comes back with the
 * status 'queued'.
 */
async function post(question: JsonRecord): Promise<string> {
  const { body } = await api.post('/async-query/post', question);
  expect(body).toEqual({
    queryId: expect.stringMatching(/^aq_/),
    status: 'queued',
    message: question.message,
  });
  return body.queryId;
}

const readResult = async (queryId: string) => (await api.get(`/async-query/result/${queryId}`)).body;

async function waitForResult(queryId: string) {
  await vi.waitUntil(async () => (await readResult(queryId)).status !== 'running');
  // waitUntil hands back true and not the body, so the result is read once more.
  return readResult(queryId);
}

test('two models answer, a third call brings it together, and the user is told', async () => {
  // `to` ties a reply to a provider. The second reply for openai serves the call that brings the
  // answers together.
  provider.reply('By boat', { to: 'openai' });
  // The delay makes this answer the later one. The third request must wait for it, as it has to
  // contain both texts.
  provider.reply('By train', { to: 'anthropic', delayMs: 50 });
  provider.reply('Both get there', { to: 'openai' });
  // The question has 22 characters before the x's and 51 with them, one more than the notification
  // shows before it adds the dots.
  const message = `How do I get to Oslo? ${'x'.repeat(29)}`;
  const result = await waitForResult(await post({ message, synthesize: true }));
  expect(result).toMatchObject({
    status: 'complete',
    message,
    results: [
      { provider: 'openai', model: expect.stringMatching(/^gpt-5/), text: 'By boat', toolCallCount: 0 },
      { provider: 'anthropic', model: expect.stringMatching(/^claude-sonnet-/), text: 'By train' },
    ],
    synthesis: 'Both get there',
    error: null,
  });
  expect(provider.requests).toHaveLength(3);
  // The body is compared as JSON, where a line break is written as a backslash and an n.
  expect(JSON.stringify(provider.requests[2]!.body)).toContain('### anthropic\\nBy train');
  // The agent's words must never pass for the user's.
  for (const { body } of provider.requests) expect(JSON.stringify(body)).toContain('an external AI agent');

  const { notifications } = (await api.get('/notifications')).body;
  expect(notifications[0]).toMatchObject({
    type: 'async_query_done',
    message: `${message.slice(0, 50)}...`,
    targetView: 'agentHub',
  });
});

test('a provider without a key leaves an empty answer with its reason, and an unknown model is not asked', async () => {
  const queryId = await post({ message: 'Hi', targetModels: ['gemini', 'grok'], synthesize: true });
  const { status, results, synthesis } = await waitForResult(queryId);
  // A synthesis was asked for, but no model gave a text that could go into it.
  expect([status, synthesis]).toEqual(['complete', null]);
  // The list has exactly one entry: 'gemini' is there with its error, 'grok' is not there at all.
  expect(results).toMatchObject([{ provider: 'google', text: '', error: expect.stringMatching(/key/i) }]);
  // The status counts the models as they were posted, with the unknown one.
  expect((await api.get(`/async-query/status/${queryId}`)).body.modelCount).toBe(2);
});

test('a question that is deleted while models think stays deleted', async () => {
  // Each call is recorded once its answer is there.
  const countAnswers = async () =>
    (await api.get('/agent-activity/list?source=async-query')).body.entries.length;
  // Earlier tests have left entries too, so only a rise in the number shows that the late answer
  // has come in.
  const answersBefore = await countAnswers();
  const answer = provider.hold('Too late');
  const queryId = await post({ message: 'Never mind', targetModels: ['gpt'] });
  await vi.waitUntil(() => provider.requests.length === 1);
  expect((await readResult(queryId)).message).toBe('Still processing — check back later.');
  await api.delete(`/async-query/${queryId}`);
  answer();
  // The late answer must have been dealt with before the checks below. Looking earlier would miss
  // a file that it writes anew.
  await vi.waitUntil(async () => (await countAnswers()) > answersBefore);
  expect((await api.get('/async-query/list')).body.queries).not.toContainEqual(
    expect.objectContaining({ queryId }),
  );
  expect(await readdir(folder)).not.toContain(`${queryId}.json`);
});

test('what an earlier run has left unfinished says so, and damaged files do no harm', async () => {
  const createdAt = '2020-01-01T00:00:00.000Z';
  const query = { queryId: 'aq_old', message: 'Hi', status: 'running', targetModels: ['gpt'], createdAt };
  // The folder may not exist yet when this test runs alone.
  await mkdir(folder, { recursive: true });
  await writeFile(join(folder, 'aq_old.json'), JSON.stringify(query));
  await writeFile(join(folder, 'aq_torn.json'), '{"queryId": "aq_t');
  // Belongs to another profile, so asking for it must look the same as asking for an id that does
  // not exist.
  const bens = { ...query, queryId: 'aq_ben', profileId: 'ben' };
  await writeFile(join(folder, 'aq_ben.json'), JSON.stringify(bens));
  expect(await readResult('aq_ben')).toEqual({ error: 'Query not found' });
  // The file says 'running', but nothing in this process works on it, so it is reported as an
  // error.
  expect(await readResult('aq_old')).toMatchObject({ status: 'error', error: 'Interrupted' });
  const { queries } = (await api.get('/async-query/list?status=error')).body;
  // Neither the torn file nor the one of the other profile shows up in the list.
  expect(queries.map(({ queryId }: { queryId: string }) => queryId)).toEqual(['aq_old']);
});

test.each([
  ['post', '/async-query/post', { message: '  ' }, 400, 'Missing message'],
  [
    'post',
    '/async-query/post',
    { message: 'Hi', targetModels: 'gpt' },
    400,
    'targetModels must be a list of texts',
  ],
  ['get', '/async-query/status/aq_gone', undefined, 404, 'Query not found'],
  ['get', '/async-query/result/..%2Fsettings', undefined, 404, 'Query not found'],
] as const)('%s %s with %j is refused', async (method, path, body, status, error) => {
  expect(await api[method](path, body)).toEqual({ status, body: { error } });
});
