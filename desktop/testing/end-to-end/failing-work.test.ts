import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { startTestServer } from '../../server/test-server.js';
import { startFakeProvider } from '../fake-provider.js';
import { listConversations, type ModelFeatures, prepareWork } from './model-features.js';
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
const { get } = api;
const conversations = Object.entries(listConversations(api));
let work: [string, ModelFeatures[string]][];

beforeAll(async () => {
  work = Object.entries(await prepareWork(api));
});
beforeEach(provider.reset);
afterEach(() => vi.restoreAllMocks());

async function readKept() {
  const { count } = (await get('/list-memos')).body;
  return { count, ...(await get('/jobs/dream/stats')).body };
}

test.each(PROVIDER_FAILURES)(
  'when the provider %s, work in the background says so and changes nothing',
  async (what, answer, reason) => {
    const kept = await readKept();
    hurryModels(what);
    for (let call = 0; call < 30 * work.length; call++) answer(provider);
    const told = await Promise.all(work.map(async ([name, run]) => [name, await run('anthropic')]));
    expect(told).toEqual(work.map(([name]) => [name, expect.stringMatching(reason)]));
    expect(await readKept()).toEqual(kept);
  },
);

// One that hangs has a quarter of an hour there: the user sees it at work, and can stop it.
test.each(PROVIDER_FAILURES.filter(([what]) => what !== 'hangs'))(
  'when the provider %s, every conversation says so',
  async (what, answer, reason) => {
    hurryModels(what);
    for (let call = 0; call < 10 * conversations.length; call++) answer(provider);
    const told = await Promise.all(conversations.map(async ([name, run]) => [name, await run('anthropic')]));
    expect(told).toEqual(conversations.map(([name]) => [name, expect.stringMatching(reason)]));
  },
);
