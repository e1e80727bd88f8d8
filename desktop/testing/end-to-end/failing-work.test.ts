import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { hasEnded } from '#shared/jobs/jobs.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { MemoryManager } from '#store/memory-manager.js';
import { startTestServer } from '../../server/test-server.js';
import { startFakeProvider } from '../fake-provider.js';
import { hurryModels, PROVIDER_FAILURES } from './provider-failures.js';

const provider = await startFakeProvider();
afterAll(provider.stop);
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
const api = await startTestServer({
  settings: {
    anthropicApiKey: 'a',
    openaiApiKey: 'o',
    preferredModel: 'claude-sonnet-5',
    processingModel: 'claude-sonnet-5',
    scheduledTasksExecutionEnabled: true,
  },
});
const { get, post, patch } = api;
const memory = new MemoryManager({
  baseMemoryPath: join(api.profileDir, 'memories'),
  skipMigrations: true,
});
let categoryId: string;

beforeAll(async () => {
  const timestamp = '2025-03-04T10:00:00.000Z';
  for (let number = 0; number < 50; number++) {
    await memory.addMemory({ type: 'memory', content: `Note ${number} on boats`, timestamp });
  }
  const content = 'User: I want to build a boat, and moved to Cork in 2019.\n\nAssistant: Good.';
  await memory.addMemory({ type: 'conversation', content, timestamp });
  await memory.addMemory({
    type: 'memo',
    content: 'A key decision about the boat',
    tags: ['dream:archived', 'dream:reason:llm_scored'],
  });
  categoryId = (await post('/projects/categories', { name: 'Boats' })).body.id;
});
beforeEach(provider.reset);
afterEach(() => vi.restoreAllMocks());

/** Asks until the work is over. */
const waitFor = (path: string, isOver: (state: JsonRecord) => boolean) =>
  vi.waitUntil(
    async () => {
      const { body } = await get(path);
      return isOver(body) && body;
    },
    { interval: 100 },
  );

async function runJob(type: string) {
  const { id } = (await post('/jobs/start', { type })).body.job;
  return (await waitFor(`/jobs/${id}`, ({ job }) => hasEnded(job as never))).job;
}

/** Work that goes on by itself, and what the user finds of it afterwards. */
const WORK = Object.entries<() => Promise<string>>({
  'the Memory Digest': async () => (await runJob('consolidation-write')).error,
  'the Dream Cycle': async () => (await runJob('dream-cycle')).result?.llmProblem,
  'a second look at the archive': async () => (await post('/jobs/dream/review-archived', {})).body.error,
  'a search for ideas': async () => (await post('/idea-miner/scan', {})).body.error,
  async 'a search for keystones'() {
    await post('/keystone-miner/scan', {});
    return (await waitFor('/keystone-miner/status', ({ scanning }) => !scanning)).progress;
  },
  async 'a search for events'() {
    await post('/timeline/scan', { mode: 'full' });
    return (await waitFor('/timeline/scan/status', ({ running }) => !running)).error;
  },
  'the insight of the day': async () => (await post('/daily-insight/generate')).body.error,
  async 'the notes of a category'() {
    await patch(`/projects/categories/${categoryId}`, { contextBlocks: [{ content: 'We build.' }] });
    const list = await vi.waitUntil(async () => {
      const [category] = (await get('/projects/categories')).body;
      return category.contextSummaryStatus === 'failed' && category;
    });
    return list.contextSummaryError;
  },
  async 'a task of the user'() {
    const task = { name: 'Greeting', schedule: '0 6 * * *', code: "return kestrelbay.llm('Greet me')" };
    const { id } = (await post('/scheduled-tasks', task)).body.task;
    return (await post(`/scheduled-tasks/${id}/run`)).body.run.error;
  },
  async 'a new document'() {
    const document = { content: 'Boats float.', sourceName: 'boats.txt', contentNature: 'factual' };
    return (await post('/ingest-document', document)).body.aiProblem;
  },
});

/** Conversations, and what the user or a program reads in place of an answer, or below one that lacks its end. */
const messages = [{ role: 'user', content: 'Hi' }];
const question = { message: 'Hi', messages, chatHistory: messages };
const CONVERSATIONS = Object.entries<() => Promise<string>>({
  'on the canvas': () => converse('/claude-chat/stream'),
  'in the Classic view': () => converse('/chat/stream'),
  'with Lumora': () => converse('/lumora-global/stream', { currentView: 'home' }),
  'of the nodes that run one after the other': () => converse('/chat'),
  'of a roundtable': () => converse('/roundtable/run', { roundtableConfig: { claude: true } }),
  async 'of an agent with several models'() {
    const { queryId } = (await post('/async-query/post', question)).body;
    const { results } = await waitFor(
      `/async-query/result/${queryId}`,
      ({ status }) => status === 'complete',
    );
    return results.map(({ error }: { error: string }) => error).join();
  },
});

async function converse(path: string, more = {}): Promise<string> {
  const response = await api.request(path, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ ...question, ...more }),
  });
  const told = await response.text();
  // Below such an answer, the interface says that its end is missing.
  return told.includes('"truncated":true') ? 'It broke off' : told;
}

async function readKept() {
  const { count } = (await get('/list-memos')).body;
  return { count, ...(await get('/jobs/dream/stats')).body };
}

test.each(PROVIDER_FAILURES)(
  'when the provider %s, work in the background says so and changes nothing',
  async (what, answer, reason) => {
    const kept = await readKept();
    hurryModels(what);
    for (let call = 0; call < 30 * WORK.length; call++) answer(provider);
    const told = await Promise.all(WORK.map(async ([name, run]) => [name, await run()]));
    expect(told).toEqual(WORK.map(([name]) => [name, expect.stringMatching(reason)]));
    expect(await readKept()).toEqual(kept);
  },
);

// One that hangs has a quarter of an hour there: the user sees it at work, and can stop it.
test.each(PROVIDER_FAILURES.filter(([what]) => what !== 'hangs'))(
  'when the provider %s, every conversation says so',
  async (what, answer, reason) => {
    hurryModels(what);
    for (let call = 0; call < 10 * CONVERSATIONS.length; call++) answer(provider);
    const told = await Promise.all(CONVERSATIONS.map(async ([name, run]) => [name, await run()]));
    expect(told).toEqual(CONVERSATIONS.map(([name]) => [name, expect.stringMatching(reason)]));
  },
);
