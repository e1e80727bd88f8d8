import { readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import type { IdeaMinerProposal } from '#shared/plans/idea-miners.js';
import { DAY_MS } from '#shared/values/durations.js';
import { createTestStore } from '#store/test-store.js';
import { startTestServer } from '../../server/test-server.js';
import { createDefaultSettings } from '../../settings/default-settings.js';
import type { SettingsValues } from '../../settings/settings.js';
import { startFakeProvider } from '../../testing/fake-provider.js';
import { createTestErrands } from '../../utils/jobs/errands/test-errands.js';
import * as keystoneIndexUtils from '../../utils/knowledge/keystones/keystone-index.js';
import { createTestWriter } from '../../utils/models/model-policy/test-writer.js';
import { createIdeaStore } from '../../utils/profile/ideas/idea-store.js';
import { createProposalMinerRoutes } from '../proposal-miner.js';
import { createIdeaMinerRoutes } from './index.js';

const stores = createTestStore();
const provider = await startFakeProvider();
afterAll(() => provider.stop());
beforeEach(() => provider.reset());

const lastPrompt = () => JSON.stringify(provider.requests.at(-1)?.body).replaceAll('\\n', '\n');

async function start(changes: Partial<SettingsValues> = {}) {
  const { memory, basePath } = await stores.open();
  const profileRoot = dirname(basePath);
  const settings = { ...createDefaultSettings(basePath), anthropicApiKey: 'a', ...changes };
  const clock = createTestClock();
  const ideaStore = createIdeaStore({ profilesRoot: dirname(profileRoot), clock });
  const context = {
    memoryManager: memory,
    // What a test leaves out, the code under test does not use.
    settingsManager: { getSettings: () => settings } as never,
    resolvedPaths: { memoryPath: basePath } as never,
    writeText: createTestWriter({ getSettings: () => settings, baseUrls: provider.baseUrls }).writeText,
    keystoneIndexUtils,
    getKeystoneBaseDir: () => basePath,
    ideaStore,
    errands: createTestErrands(),
    clock,
    recordChange() {},
    debugLog() {},
  };
  const say = (content: string, daysAgo = 9, type = 'conversation', tags: string[] = []) => {
    const timestamp = new Date(clock.now() - daysAgo * DAY_MS).toISOString();
    return memory.addMemory({ type, content, timestamp, tags });
  };
  return {
    memory,
    history: await startTestServer(createIdeaMinerRoutes(context)),
    seed: await startTestServer(createProposalMinerRoutes(context)),
    say,
    profileRoot,
    basePath,
    addIdea: (summary: string) => ideaStore.addIdea(profileRoot, { summary }),
    setStatus: ideaStore.setIdeaStatus,
    listIdeas: () => ideaStore.readIdeas(profileRoot),
  };
}

test('each scan goes on with conversations that none has read', async () => {
  const { history, say } = await start();
  for (let number = 100; number < 200; number++) await say(`${number}: I want to build a boat`);
  const sampled: number[] = [];
  for (;;) {
    provider.reply('[]');
    const { body } = await history.post('/idea-miner/scan', {});
    if (!body.sampled) break;
    sampled.push(body.sampled);
  }
  expect(sampled.reduce((sum, count) => sum + count, 0)).toBe(100);
});

test('a history without any wish in it is not called empty', async () => {
  const { history, say } = await start();
  await say('User: What shall I cook today?');
  const { body } = await history.post('/idea-miner/scan', {});
  expect(body.message).toContain('None of yours holds words such as "I want to build"');
});

test('old conversations give ideas, which the user takes over or never sees again', async () => {
  const { history, say, addIdea, listIdeas } = await start();
  const scan = async () => (await history.post('/idea-miner/scan', {})).body;
  const listProposals = async (): Promise<IdeaMinerProposal[]> =>
    (await history.get('/idea-miner/proposals')).body.proposals;
  await say('I want to build a new boat', 0.5);
  await say('I want to build a memo', 9, 'memo');
  const imported = ['source:cursor', 'speaker:assistant'];
  await say('I want to build it for you', 9, 'cursor_conversation', imported);
  expect(await scan()).toMatchObject({
    proposalsAdded: 0,
    message: expect.stringContaining('No matching conversations found'),
  });

  const source = await say('User: I want to build a map that smells.');
  await addIdea('Known');
  const found = [
    { summary: ' A map that smells ', context: 'I want to BUILD a map', theme: 'app', confidence: 0.9 },
    { summary: 'known' },
    { summary: 'a MAP that smells' },
    { summary: 'Kites', context: 'never said' },
    'no idea',
  ];
  const answer = provider.hold(JSON.stringify(found));
  const scanning = scan();
  await expect.poll(() => provider.requests.length).toBe(1);
  expect(await history.post('/idea-miner/scan')).toEqual({
    status: 409,
    body: {
      error: 'An idea miner scan is already running.',
      progress: 'Asking model to surface ideas from 1 memories…',
    },
  });
  answer();
  expect(await scanning).toEqual({
    success: true,
    sampled: 1,
    proposalsAdded: 2,
    totalProposals: 2,
    message: 'Surfaced 2 new ideas. Review them in the Ideas view.',
  });
  expect(lastPrompt()).toContain('\n\n[1] User: I want to build a map that smells.');
  const [map, kites] = await listProposals();
  expect(map).toMatchObject({ sourceMemoryId: source.id, sourceTimestamp: source.timestamp, theme: 'app' });
  expect(kites).toMatchObject({ context: 'never said', sourceMemoryId: null, confidence: null });

  const decide = async (decision: string, ids: unknown) =>
    (await history.post(`/idea-miner/${decision}`, { ids })).body;
  expect(await decide('approve', [map!.id, 'unknown'])).toEqual({ success: true, approved: 1, remaining: 1 });
  expect(listIdeas().at(-1)).toMatchObject({
    summary: 'A map that smells',
    originalContext: 'I want to BUILD a map',
    sourceMemoryId: source.id,
    source: 'mined',
    status: 'open',
  });
  expect(await decide('dismiss', [kites!.id])).toEqual({ success: true, dismissed: 1, remaining: 0 });
  expect(await decide('dismiss', [])).toEqual({ error: 'ids array is required' });

  // What was read is not paid for again.
  expect(await scan()).toMatchObject({ proposalsAdded: 0, message: expect.stringContaining('read already') });
  await say('I had an idea about kites', 9, 'cursor_conversation', ['source:cursor', 'speaker:user']);
  // The output limit cuts the last one off.
  provider.reply('[{"summary":"KITES"},{"summary":"A {small} harbour"},{"summary":"A bi', {
    outOfTokens: true,
  });
  expect(await scan()).toMatchObject({ sampled: 1, proposalsAdded: 1 });
  expect(await listProposals()).toMatchObject([{ summary: 'A {small} harbour' }]);
  expect((await history.get('/idea-miner/status')).body).toEqual({
    scanning: false,
    progress: '',
    lastScanAt: '2026-01-01T00:00:00.000Z',
    lastScanResults: 1,
  });
});

test('an idea goes with the conversation that it quotes', async () => {
  const { history, say, memory } = await start();
  const profileRoot = dirname(memory.baseMemoryPath);
  const { id } = await say('User: I want to build a hut far from Tom');
  await say('User: I want to build a kite');
  const context = 'a hut far from Tom';
  const found = [{ summary: 'A hut', context }, { summary: 'A den', context }, { summary: 'A kite' }];
  provider.reply(JSON.stringify(found));
  await history.post('/idea-miner/scan', {});
  const listWaiting = async () => (await history.get('/idea-miner/proposals')).body.proposals;
  await history.post('/idea-miner/dismiss', { ids: [(await listWaiting())[1].id] });
  await memory.deleteEntriesBatch([id]);
  expect(await listWaiting()).toMatchObject([{ summary: 'A kite' }]);
  expect(await readFile(join(profileRoot, 'idea-miner-dismissed.json'), 'utf8')).not.toContain('den');

  const late = await say('User: I want to build a raft for Ann');
  const answer = provider.hold(JSON.stringify([{ summary: 'A raft', context: 'a raft for Ann' }]));
  const scanning = history.post('/idea-miner/scan', {});
  await expect.poll(() => provider.requests.length).toBe(2);
  await memory.deleteEntriesBatch([late.id]);
  answer();
  expect((await scanning).body).toMatchObject({ proposalsAdded: 0, totalProposals: 1 });
});

test('a failed scan is told, and can be repeated', async () => {
  const { history, say } = await start();
  await say('I want to try kites');
  provider.reply('I would rather not.');
  expect(await history.post('/idea-miner/scan', {})).toMatchObject({
    status: 500,
    body: { error: expect.stringContaining('no usable answer') },
  });
  provider.fail(401);
  const failed = await history.post('/idea-miner/scan', {});
  expect(failed).toEqual({ status: 500, body: { error: expect.stringContaining('Invalid API key') } });
  provider.reply('[{"summary":"Kites"}]');
  expect((await history.post('/idea-miner/scan', {})).body).toMatchObject({ proposalsAdded: 1 });
});

test('new ideas are drawn from who the user is and what they have decided before', async () => {
  const { seed, profileRoot, basePath, addIdea, setStatus, listIdeas } = await start({
    preferredModel: 'claude-sonnet-4-6',
  });
  const files = {
    'lumora-identity-brief.json': { brief: 'She likes harbours.' },
    'profile.json': { name: 'Anna', values: ['calm', 'craft'] },
    'self-notes.json': {
      google: [{ content: 'Newest' }, { content: 'Older' }],
      lumora: [{ content: 'Mine' }],
    },
  };
  for (const [name, content] of Object.entries(files)) {
    await writeFile(join(profileRoot, name), JSON.stringify(content));
  }
  const keystones = [
    { id: 'k1', content: 'Rows', importance: 0.2 },
    { id: 'k2', content: 'Sails', category: 'identity' },
  ];
  await keystoneIndexUtils.writeIndexAtomic(basePath, { approved: keystones });
  for (const status of ['built', 'shelved', 'dismissed'] as const) {
    await setStatus(profileRoot, (await addIdea(`Idea ${status}`)).id, status);
  }
  const answer = { summary: 'A tide clock', reasoning: 'You sail', theme: 'tool', confidence: 0.8 };
  provider.reply(JSON.stringify([answer, { summary: 'idea DISMISSED' }]));
  expect((await seed.post('/proposal-miner/scan')).body).toEqual({
    success: true,
    proposalsAdded: 1,
    totalProposals: 1,
    mode: 'lumora',
    modelId: 'claude-sonnet-4-6',
    message: 'Generated 1 new idea from your identity context. Review them in the Ideas view.',
  });
  expect(lastPrompt()).toContain(`[LUMORA IDENTITY BRIEF]
She likes harbours.

[PROFILE]
Name: Anna
Values: calm, craft

[KEYSTONES — CURATED FACTS]
- [identity] Sails
- [note] Rows

[RECENT SELF-NOTES]
(lumora) Mine

(google) Newest

[BUILT IDEAS — TASTE SIGNAL]
- Idea built

[ALREADY CONSIDERED — DON'T DUPLICATE]
Shelved for later:
- Idea shelved

[PREVIOUSLY DISMISSED — DO NOT PROPOSE THESE]
- Idea dismissed

Propose up to 7 novel ideas.`);
  const { proposals } = (await seed.get('/proposal-miner/proposals')).body;
  expect(proposals).toMatchObject([{ ...answer, generatedBy: 'lumora' }]);
  await seed.post('/proposal-miner/approve', { ids: [proposals[0].id] });
  expect(listIdeas().at(-1)).toMatchObject({
    summary: 'A tide clock',
    reasoning: 'You sail',
    source: 'proposed',
  });
});

test('what is meant for a local model never goes to a provider', async () => {
  const { seed, profileRoot } = await start({
    preferredModel: 'claude-sonnet-4-6',
    useLocalProcessing: true,
  });
  await writeFile(join(profileRoot, 'lumora-identity-brief.json'), '{"brief":"Me"}');
  expect(await seed.post('/proposal-miner/scan', {})).toMatchObject({
    status: 500,
    body: { error: expect.stringContaining('no cloud provider was asked') },
  });
  expect(provider.requests).toEqual([]);
});
