/*
 * Runs the distillation routes with a real memory store and notebook, a fake model provider and a
 * clock that the tests move. A test fills the store with memories grouped by topic, queues the
 * provider's answers, starts a run over HTTP and polls the status until it ends. It then looks at
 * the result, the pages, the notifications and the requests that the provider received. The
 * provider is shared and reset before each test, so the answers and counted requests of one do not
 * reach the next.
 */
import { dirname, join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { DAY_MS } from '#shared/values/durations.js';
import { createTestStore, toLines } from '#store/test-store.js';
import { topicVector } from '#store/vectors/test-embedder.js';
import { startTestServer } from '../server/test-server.js';
import type { SettingsValues } from '../settings/settings.js';
import { createTestSettings } from '../settings/test-settings.js';
import { startFakeProvider } from '../testing/fake-provider.js';
import { createNotificationStore } from '../utils/jobs/notifications/notification-store.js';
import { createNotebookManager } from '../utils/knowledge/notebook/notebook-manager.js';
import { createTestWriter } from '../utils/models/model-policy/test-writer.js';
import { createProfileRegistry } from '../utils/system/profiles/profile-registry.js';
import { createDistillationRoutes } from './distillation.js';

const stores = createTestStore();
const provider = await startFakeProvider();
afterAll(() => provider.stop());
beforeEach(() => provider.reset());

/**
 * Makes memories with the ids garden-0, garden-1 and so on, whose text repeats the topic 30 times.
 * The given fields come last and so can replace the type, the content or any other value.
 */
function remember(topic: string, count: number, fields: object = {}) {
  return Array.from({ length: count }, (_, number) => ({
    id: `${topic}-${number}`,
    type: 'chat',
    timestamp: '2025-03-04T10:00:00.000Z',
    content: `${topic} `.repeat(30),
    ...fields,
  }));
}

/**
 * Opens a store where each memory already has one vector, made from its id. As the id begins with
 * the topic, memories of one topic can be grouped without an embedding model. The rest of the
 * application is built around this store, with anna as the active profile.
 */
async function start(memories: { id: string }[], changes: Partial<SettingsValues> = {}) {
  const { memory, basePath } = await stores.open({
    'global/2025-03.jsonl': toLines(...memories),
    'vectors/embeddings/2025-03.jsonl': toLines(
      ...memories.map(({ id }) => ({ id, chunk: 0, vector: topicVector(id) })),
    ),
  });
  const profilesRoot = dirname(basePath);
  const registry = createProfileRegistry({ profilesRoot });
  await registry.create({ id: 'anna', name: 'Anna' });
  const notebookManager = createNotebookManager({
    runtimeProfileRegistry: registry,
    getActiveDataRoot: () => join(profilesRoot, 'anna'),
  });
  const settingsManager = createTestSettings(basePath, changes);
  const clock = createTestClock();
  const notifications = createNotificationStore({ clock });
  const { writeText } = createTestWriter({
    getSettings: settingsManager.getSettings,
    baseUrls: provider.baseUrls,
  });
  const api = await startTestServer(
    createDistillationRoutes({
      memoryManager: memory,
      notebookManager,
      // What a test leaves out, the code under test does not use.
      settingsManager: settingsManager as never,
      activeProfileId: 'anna',
      notificationStore: notifications,
      writeText,
      clock,
      recordChange() {},
      debugLog() {},
    }),
  );
  const readState = async () => (await api.get('/distillation/status')).body;
  return {
    ...api,
    clock,
    memory,
    notifications,
    readState,
    // A run goes on after its request was answered, so this polls until it has stopped. The
    // callback gives back the state itself, and waitUntil passes that on as the result.
    async run(body: object = {}) {
      expect((await api.post('/distillation/run', body)).body.started).toBe(true);
      return vi.waitUntil(async () => {
        const state = await readState();
        return !state.running && state;
      });
    },
    // Reads the finished pages from the notebook and not from the run's own report, so the two can
    // be checked against each other.
    async readPages() {
      const pages = await notebookManager.listPages('anna', 'Knowledge Base');
      return Promise.all(pages.map(async ({ id }) => (await notebookManager.getPage('anna', id))!.content));
    },
  };
}

test('each topic of the memories becomes a page, but not the talk from other services', async () => {
  // The first and the last memory are the seeds.
  vi.spyOn(Math, 'random').mockReturnValueOnce(0).mockReturnValueOnce(0);
  const imports = {
    type: 'imported_chatgpt_memory',
    content: 'x'.repeat(500),
    tags: ['speaker:user', 'source:chatgpt'],
  };
  // Eleven and nine memories make exactly the 20 that the run asks for. The nine count towards
  // that number although no page may come of them.
  const app = await start([...remember('garden', 11), ...remember('train', 9, imports)], {
    anthropicApiKey: 'a',
    openaiApiKey: 'o',
  });
  // This answer holds no JSON, so the topic goes on to the other provider. Its JSON is accepted
  // even with a word in front, and the result names openai as the author.
  provider.reply('I would rather not.', { to: 'claude-haiku-4-5' });
  provider.reply('Here: {"topic": "The garden", "summary": "Roses grow."}', { to: 'gpt-5.6-luna' });
  const state = await app.run({ minMemories: 20 });
  // Both groups are worked through, but only the garden becomes a topic; the imported one is
  // counted as completed and yields no page.
  expect(state).toMatchObject({
    phase: 'saving',
    totalClusters: 2,
    completedClusters: 2,
    error: null,
    lastResult: {
      topicCount: 1,
      totalMemories: 20,
      pagesCreated: 1,
      topics: [{ topic: 'The garden', memberCount: 11, provider: 'openai' }],
    },
  });
  const time = '2026-01-01T00:00:00.000Z';
  expect(await app.readPages()).toEqual([
    `# The garden\n\nRoses grow.\n\n---\n*Distilled from 11 memories via openai. Generated ${time}.*`,
  ]);
  expect((await app.get('/distillation/topics')).body).toMatchObject({
    count: 1,
    topics: [{ title: 'The garden' }],
  });
  expect(app.notifications.getNotifications()).toMatchObject([
    { title: 'Distillation Complete', message: 'Created 1 topic page from 20 memories' },
  ]);
  // The test clock stands still during the run, so this is the same time as on the page.
  expect((await app.get('/distillation/settings')).body.lastRunAt).toBe(time);
});

test('without a key the words tell the topic; a silent local model sends nothing to a provider', async () => {
  // These carry the tag of a project. There are as many of them as garden memories, yet they must
  // not show up as a topic.
  const kept = remember('diary', 5, { tags: ['project:diary'] });
  const memories = [...remember('garden', 5), ...kept];
  const app = await start(memories);
  expect((await app.run({ minMemories: 5 })).lastResult.topics).toEqual([
    { topic: 'garden', memberCount: 5, provider: 'heuristic' },
  ]);

  // With a key that the provider rejects, the topic is still taken from the words. The
  // notification passes on the reason, so the user learns why no model wrote the page.
  const refused = await start(memories, { anthropicApiKey: 'a' });
  provider.fail(401, 'invalid x-api-key');
  expect((await refused.run({ minMemories: 5 })).lastResult.topics).toMatchObject([{ topic: 'garden' }]);
  expect(refused.notifications.getNotifications()[0]?.message).toContain('401 invalid x-api-key (Put in');
  // Clears the failure and the recorded requests. Without this, the empty list expected at the end
  // would still hold the calls of the refused run.
  provider.reset();

  // A key is present here too, so only the choice of local processing keeps the memories from
  // being sent out. The run has to fail rather than turn to the provider.
  const local = await start(memories, { anthropicApiKey: 'a', useLocalProcessing: true });
  const { error, lastResult } = await local.run({ minMemories: 5 });
  expect(error).toMatch(/^The local model wrote nothing/);
  expect(lastResult).toBeNull();
  expect(local.notifications.getNotifications()).toMatchObject([{ title: 'Distillation Failed' }]);
  expect(provider.requests).toEqual([]);
});

test('a run that is stopped keeps the topics that it has found, and asks no model for more', async () => {
  // The first and the last memory are the seeds.
  vi.spyOn(Math, 'random').mockReturnValueOnce(0).mockReturnValueOnce(0);
  const app = await start([...remember('garden', 10), ...remember('train', 10)], { anthropicApiKey: 'a' });
  provider.reply('{"topic": "The first", "summary": "Found."}');
  // The long delay keeps the second request open, so the stop surely arrives while a model is
  // still writing.
  provider.reply('{"topic": "The second", "summary": "Too late."}', { delayMs: 30_000 });
  // Not awaited yet, because the stop has to come in the middle of the run.
  const run = app.run({ minMemories: 20 });
  await vi.waitUntil(() => provider.requests.length === 2);
  await app.post('/distillation/stop');
  expect((await run).lastResult).toMatchObject({ pagesCreated: 1, topics: [{ topic: 'The first' }] });
  // The second group was already being asked about when the stop came; no further request may
  // follow. The page of the first is kept, and no notification is sent for a run that the user
  // ended.
  expect(provider.requests).toHaveLength(2);
  expect(app.notifications.getNotifications()).toEqual([]);
});

test('what is deleted while models write stands on no topic page, and goes to no model any more', async () => {
  // The first and the last memory are the seeds.
  vi.spyOn(Math, 'random').mockReturnValueOnce(0).mockReturnValueOnce(0);
  // Each text begins with its own id, so a deleted memory can be recognised in the requests
  // further down.
  const memories = [...remember('garden', 10), ...remember('train', 10)].map((entry) => ({
    ...entry,
    content: `${entry.id}. ${entry.content}`,
  }));
  const app = await start(memories, { anthropicApiKey: 'a' });
  // An answer that is held back until the returned function is called, which lets the test delete
  // memories at an exact point of the run.
  const tellSummary = (summary: string) => provider.hold(JSON.stringify({ topic: 'T', summary }));
  const answers = ['Of garden-1', 'Of garden-2', 'Trains', 'Roses'].map(tellSummary);
  const run = app.run({ minMemories: 20 });
  // Each round waits for the next request, deletes, then lets the answer go. While the first is
  // open, garden-1 and train-1 vanish, so the garden is asked about again. While the third, on the
  // trains, is open, garden-2 vanishes, which spoils the finished garden text and brings a fourth
  // request. Only Roses and Trains reach a page.
  for (const [place, deletedIds] of [['garden-1', 'train-1'], [], ['garden-2'], []].entries()) {
    await vi.waitUntil(() => provider.requests.length === place + 1);
    await app.memory.deleteEntriesBatch(deletedIds);
    answers[place]!();
  }
  expect((await run).lastResult.pagesCreated).toBe(2);
  expect((await app.readPages()).join()).toMatch(/Roses.*Trains|Trains.*Roses/s);
  // The first request went out before anything was deleted and may still contain those memories,
  // so it is left out.
  const later = provider.requests.slice(1).map(({ body }) => JSON.stringify(body));
  // The ids run from 0 to 9, so the pattern cannot hit a living garden-10 by mistake.
  expect(later.join()).not.toMatch(/(garden|train)-1/);
  expect(later).toHaveLength(3);
});

test('too few memories are no failure, and one run goes on at a time', async () => {
  // The nine short ones are not counted. That leaves 49, one below the 50 needed when the request
  // names no minimum; together they would be 58.
  const app = await start([...remember('garden', 49), ...remember('tea', 9, { content: 'Short' })]);
  const [first, second] = await Promise.all([
    app.post('/distillation/run', { maxClusters: 'many' }),
    app.post('/distillation/run'),
  ]);
  // Sorted, since either of the two requests may be the one that gets through.
  expect([first.status, second.status].sort()).toEqual([200, 409]);
  await vi.waitFor(async () =>
    expect(await app.readState()).toMatchObject({
      running: false,
      error: 'Not enough embedded memories (49 < 50). Run the embedding job first.',
      lastResult: null,
    }),
  );
  expect(app.notifications.getNotifications()).toEqual([]);
});

// Each row gives the settings and whether a run is due. A last run in the future cannot be right
// and counts as due. In the last row the recent run is recorded for ben, so anna, the active
// profile, has had none yet.
test.each<[string, Partial<SettingsValues>, boolean]>([
  ['switched off', {}, false],
  ['for the first time', { distillationEnabled: true }, true],
  ['too early', { distillationEnabled: true, distillationLastRunAt: '2025-12-20T00:00:00.000Z' }, false],
  ['by a wrong clock', { distillationEnabled: true, distillationLastRunAt: '2030-01-01' }, true],
  [
    'for another profile',
    {
      distillationEnabled: true,
      distillationLastRunAt: '2025-12-20',
      distillationRuns: { ben: '2025-12-20' },
    },
    true,
  ],
])('a start of the application looks whether a run is due: %s', async (_name, settings, isDue) => {
  // The store is empty because only the start matters: startedAt is set even when a run then finds
  // too few memories.
  const app = await start([], settings);
  // The check waits on the clock after the start, so a day has to pass before the status tells
  // anything.
  await app.clock.advance(DAY_MS);
  expect((await app.readState()).startedAt !== null).toBe(isDue);
  // Texts are not taken for a boolean or a number, so only minMemories is saved, and the answer
  // names just what was changed.
  const changes = { enabled: 'true', intervalDays: '7', minMemories: 12 };
  expect((await app.post('/distillation/settings', changes)).body).toEqual({
    success: true,
    distillationMinMemories: 12,
  });
});
