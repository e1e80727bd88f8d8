/*
 * Runs the miner and interview routes against a real test store, a fake model provider and a clock
 * moved by hand. `start` builds a fresh set of these for a test, and its `scan` posts a scan and
 * waits until the status says that it has ended. What the model was told is read from the
 * provider's recorded requests, what came of it from the keystone index, the settings and the
 * notices. The provider is shared by the whole run and therefore reset before each test.
 */
import { writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import type { NotebookPage } from '#shared/notebook/notebook.js';
import { DAY_MS } from '#shared/values/durations.js';
import { pickTold, runAs } from '#store/privacy/audience.js';
import { createTestStore } from '#store/test-store.js';
import { startTestServer } from '../../server/test-server.js';
import type { SettingsValues } from '../../settings/settings.js';
import { createTestSettings } from '../../settings/test-settings.js';
import { startFakeProvider } from '../../testing/fake-provider.js';
import { createTestErrands } from '../../utils/jobs/errands/test-errands.js';
import { createNotificationStore } from '../../utils/jobs/notifications/notification-store.js';
import { forgetCopies } from '../../utils/knowledge/keystones/forget-copies.js';
import {
  approveProposal,
  denyProposal,
  readIndex,
  updateIndex,
  upsertPending,
} from '../../utils/knowledge/keystones/keystone-index.js';
import { createKeystoneProposer } from '../../utils/knowledge/keystones/propose-keystone.js';
import { createTestWriter } from '../../utils/models/model-policy/test-writer.js';
import { createKeystoneMinerRoutes } from './index.js';

const stores = createTestStore();
const provider = await startFakeProvider();
afterAll(() => provider.stop());
beforeEach(() => provider.reset());

const PAGES: Record<string, string> = { anna: '<p>Boats</p>', partner: '<p>Tides</p>' };
/**
 * Lists one page under the profile's own id and one that cannot be read. A scan with this notebook
 * thus meets a failing page and has to go on without it.
 */
const notebookManager = {
  listPages: async (profileId: string) => [{ id: profileId }, { id: 'unreadable' }] as NotebookPage[],
  getPage: async (_profileId: string, id: string) => {
    if (!PAGES[id]) throw new Error('unreadable');
    return { id, content: PAGES[id] } as NotebookPage;
  },
};

/**
 * Gives each caller its own store and settings. A key for Anthropic is set unless `changes`
 * overrides it, so that a scan has a provider to ask.
 */
async function start(changes: Partial<SettingsValues> = {}, { notebook = notebookManager } = {}) {
  const { memory, basePath } = await stores.open();
  const settingsManager = createTestSettings(basePath, { anthropicApiKey: 'a', ...changes });
  const clock = createTestClock();
  const getKeystoneBaseDir = () => basePath;
  const { writeText, usage } = createTestWriter({
    getSettings: settingsManager.getSettings,
    baseUrls: provider.baseUrls,
  });
  const notificationStore = createNotificationStore({ clock });
  const changeLog: string[] = [];
  const context = {
    memoryManager: memory,
    // What a test leaves out, the code under test does not use.
    settingsManager: settingsManager as never,
    notebookManager: notebook as never,
    activeProfileId: 'anna',
    getKeystoneBaseDir,
    proposeKeystone: createKeystoneProposer({ memoryManager: memory, getKeystoneBaseDir }),
    notificationStore,
    errands: createTestErrands(),
    // The parts are joined, so a change reads as one line, like 'keystones: Miner: 2 proposals'.
    recordChange: (...change: unknown[]) => void changeLog.push(change.join(': ')),
    writeText,
    clock,
    debugLog() {},
  };
  const api = await startTestServer(createKeystoneMinerRoutes(context));
  const getStatus = async () => (await api.get('/keystone-miner/status')).body;
  return {
    api,
    memory,
    clock,
    usage,
    changeLog,
    notificationStore,
    basePath,
    getSettings: settingsManager.getSettings,
    getStatus,
    /** Answers the status at the end. */
    async scan(body: object = {}) {
      // The status says `scanning: false` before a scan too, so waiting means something only once
      // the start has been confirmed.
      expect((await api.post('/keystone-miner/scan', body)).body).toMatchObject({ status: 'started' });
      // A scan that fails also ends this way; its error stands in `progress`, so the caller has to
      // look there.
      await vi.waitFor(async () => expect(await getStatus()).toMatchObject({ scanning: false }));
      return getStatus();
    },
  };
}

/** What the model was told of the user in the last call. */
const lastPrompt = () => JSON.stringify(provider.requests.at(-1)?.body).replaceAll('\\n', '\n');

/**
 * With a limit of five, two of these six get through. 'Plays chess' is already approved in the
 * test, one is blank, one is no object, and the sixth is cut off. The limit counts entries before
 * the useless ones are dropped, or the sixth would have come in as a third.
 */
const PROPOSALS = [
  { content: ' Sails ', category: 'Preference', confidence: 1.4 },
  { content: 'Plays chess' },
  { content: ' ' },
  'nothing',
  { content: 'Bakes bread', category: 'preference', confidence: 0.5, importance: 0.9 },
  { content: 'Beyond the limit' },
];

test('a scan reads memories and pages, and what it finds waits for the user', async () => {
  // The partnership brings in the partner's notebook beside Anna's, which is why two pages are
  // expected in the prompt.
  const { memory, basePath, scan, ...miner } = await start({
    partnerships: [{ human: 'anna', agent: 'partner' }] as SettingsValues['partnerships'],
  });
  expect(await miner.getStatus()).toEqual({
    scanning: false,
    jobId: null,
    progress: '',
    lastScanAt: null,
    lastScanResults: 0,
  });
  // These two memories agree in their first 136 characters apart from upper case, and count as one
  // text. The memory of type `keystone` is left out, so one `[memory]` remains.
  const opening = `My goals objectives and priorities: ${'sail '.repeat(20)}`;
  await memory.addMemory({ type: 'chat', content: `${opening}first` });
  await memory.addMemory({ type: 'chat', content: `${opening.toUpperCase()}second` });
  await memory.addMemory({ type: 'keystone', content: 'Decisions and rationale' });
  // Sets up one keystone of each kind: approved, waiting and declined. The declined one has to be
  // waiting first, since declining goes by the id of a waiting proposal.
  await updateIndex(basePath, (index) => {
    index.approved = [{ id: 'k', content: 'Plays chess' }];
    index.pending = [{ id: 'p', content: 'Has a boat' }];
    denyProposal(index, { id: upsertPending(index, { content: 'Loves storms' })!.id });
  });

  // The answer comes in a fenced block, as models often write it, and has to be unwrapped.
  provider.reply(`\`\`\`json\n${JSON.stringify(PROPOSALS)}\n\`\`\``);
  const status = await scan({ maxProposals: 5 });
  expect(status).toMatchObject({ progress: 'Complete: 2 proposal(s) found', lastScanResults: 2 });
  const prompt = lastPrompt();
  // Approved and waiting keystones stand together as existing ones, while declined ones have a
  // list of their own.
  expect(prompt).toMatch(/Existing keystones:\n- Plays chess\n- Has a boat\n\nDeclined.*\n- Loves storms\n/);
  expect(prompt.match(/\[(memory|notebook|conversation)\]/g)).toEqual([
    '[memory]',
    '[notebook]',
    '[notebook]',
  ]);
  // The latest proposal stands first. 'Preference' with a capital is not a known category and
  // becomes 'identity', a confidence of 1.4 is cut to 1, and a missing importance becomes 0.7.
  expect((await readIndex(basePath)).pending).toMatchObject([
    { content: 'Bakes bread', category: 'preference', source: 'miner', confidence: 0.5, importance: 0.9 },
    { content: 'Sails', category: 'identity', confidence: 1, importance: 0.7 },
    { content: 'Has a boat' },
  ]);
  expect(miner.usage).toMatchObject([{ route: '/api/keystone-miner', feature: 'keystone-mining' }]);
  expect(miner.changeLog).toEqual(['keystones: Miner: 2 proposals']);
  expect(miner.notificationStore.getNotifications()).toMatchObject([
    { message: 'Found 2 new keystone proposals to review', targetView: 'keystones' },
  ]);
  expect(miner.getSettings()).toMatchObject({ keystoneMinerLastResults: 2 });
});

test('later scans go on with what the user has said, also in old chats that were imported since', async () => {
  const { memory, scan } = await start({ keystoneMinerLastScanAt: '2025-12-31T12:00:00.000Z' });
  // By default something the user said in a chat. The timestamp has no zone and so means noon in
  // local time.
  const say = (content: string, day: string, tags: string[] = ['speaker:user'], type = 'chat') =>
    memory.addMemory({ type, content, tags, timestamp: `${day}T12:00:00` });
  await say('I moved to Cork', '2026-01-01');
  // Without tags, the speaker is told from the text itself: the part after 'User:' is read and the
  // assistant's part is not.
  await say('User: I bake bread\n\nAssistant: You like cake', '2026-01-01', [], 'conversation');
  // The tag outweighs the text: though it says 'User:', an agent was speaking here.
  await say('User: I am a robot\n\nAssistant: Yes', '2026-01-01', ['actor:llm-agent'], 'conversation');
  await say('You live in Bath', '2026-01-01', ['speaker:assistant']);

  // What no model could make anything of is read again.
  for (const [answer, progress] of [
    ['Nothing, I am afraid.', expect.stringMatching(/^Error: .*no usable answer/)],
    ['[]', 'Complete: 0 proposal(s) found'],
  ]) {
    provider.reply(answer);
    expect(await scan()).toMatchObject({ progress });
    expect(lastPrompt()).toContain('[memory] (2026-01-01) I moved to Cork');
    expect(lastPrompt()).toContain('I bake bread');
    expect(lastPrompt()).not.toMatch(/robot|cake|Bath/);
  }

  // A hundred chats dated years before the last scan, but added after it, so they are still new to
  // the miner.
  for (let number = 100; number < 200; number++) await say(`Chat ${number}`, '2020-05-01');
  const telling = 'My goals objectives and priorities: to sail around Ireland';
  // Older than all those chats, yet it is in the prompt. With it and 89 of the hundred chats the
  // scan reads ninety texts, so it was not picked by date alone.
  await say(telling, '2019-05-01');
  provider.reply('[]');
  await scan();
  expect(lastPrompt()).toContain(`[memory] (2019-05-01) ${telling}`);
  expect(lastPrompt().match(/Chat \d/g)).toHaveLength(89);
  // Already read by the scan that ended with an empty list.
  expect(lastPrompt()).not.toContain('Cork');
});

test('a keystone is as private as what it was found in, also where that becomes so later', async () => {
  const { memory, basePath, scan } = await start({}, NO_NOTEBOOK);
  // Rewrites the project index beside the base directory, so privacy can change after a keystone
  // has been found.
  const setPrivate = (isPrivate: boolean) => {
    const projects = [{ id: 'p1', name: 'Client', isPrivate }];
    return writeFile(join(dirname(basePath), 'projects_index.json'), JSON.stringify({ projects }));
  };
  await setPrivate(false);
  await memory.addMemory({ type: 'chat', content: 'I like jazz', tags: ['speaker:user'] });
  await memory.addMemory({
    ...{ type: 'chat', content: 'The Bow case wears me out', tags: ['speaker:user'] },
    projectId: 'p1',
  });
  // Finds the number in front of the memory whose line holds the text. It fails if the last prompt
  // did not contain that memory.
  const numberOf = (text: string) =>
    Number(new RegExp(`(\\d+)\\. \\[memory\\][^\\n]*${text}`).exec(lastPrompt())![1]);
  // To learn how the texts are numbered. What no model could make anything of is read again.
  provider.reply('Nothing.');
  // This scan serves to make a prompt with numbers in it. Its answer is unusable, so the next scan
  // gets the same two memories and the numbers still hold.
  await scan();
  // The sources are numbers of texts in the prompt. 99 belongs to no text, and the proposal has to
  // survive it.
  provider.reply(
    JSON.stringify([
      { content: 'Likes music', sources: [numberOf('jazz')] },
      { content: 'Is tired of work', sources: [numberOf('Bow'), 99] },
      { content: 'Is patient' },
    ]),
  );
  await scan();
  await updateIndex(basePath, (index) => {
    // Loops over a copy, because approving takes the proposal out of the waiting list.
    for (const { id } of [...index.pending!]) approveProposal(index, { id });
  });
  // Tells what an audience outside would get, judged at the time of asking.
  const listTold = async () => {
    const { approved = [] } = await readIndex(basePath);
    return (await runAs('outside', () => pickTold(basePath, approved))).map(({ content }) => content).sort();
  };
  expect(await listTold()).toEqual(['Is patient', 'Is tired of work', 'Likes music']);
  await setPrivate(true);
  // 'Is patient' disappears too: it names no source, so it may have come from the project that is
  // now private.
  expect(await listTold()).toEqual(['Likes music']);
});

test('what was found in a memory waits no longer when that is deleted, nor is it told as declined', async () => {
  const { memory, basePath, scan } = await start({}, NO_NOTEBOOK);
  // Connects deletion in the memory with the index, so it has to be set up before anything is
  // deleted.
  forgetCopies({ memoryManager: memory, getKeystoneBaseDir: () => basePath });
  const say = (content: string) => memory.addMemory({ type: 'chat', content, tags: ['speaker:user'] });
  const secret = await say('Meetings with Pieter exhaust me');
  await say('I like jazz');
  provider.reply('Nothing.');
  await scan();
  const numberOf = (text: string) =>
    Number(new RegExp(`(\\d+)\\. \\[memory\\][^\\n]*${text}`).exec(lastPrompt())![1]);
  // Three proposals from the same memory, so that one can be approved, one declined and one left
  // waiting.
  const found = ['Is tired', 'Dislikes Pieter', 'Avoids meetings'].map((content) => ({
    content,
    sources: [numberOf('Pieter')],
  }));
  provider.reply(JSON.stringify([...found, { content: 'Likes music', sources: [numberOf('jazz')] }]));
  await scan();
  await updateIndex(basePath, (index) => {
    const idOf = (text: string) => index.pending!.find(({ content }) => content === text)!.id;
    approveProposal(index, { id: idOf('Is tired') });
    denyProposal(index, { id: idOf('Dislikes Pieter') });
    // This proposal names no numbered source and is tied to the memory just by a quote, whose
    // double blank differs from the original.
    const evidence = { quote: 'Pieter  exhaust me' };
    upsertPending(index, { content: 'Avoids Pieter', generatedBy: 'process:audit', evidence });
  });
  await memory.forgetEntries([secret.id]);
  const { pending, approved, deleted } = await readIndex(basePath);
  // What was waiting goes, whether tied by source or by quote, and so does the declined one. The
  // approved keystone stays, and what came from the other memory is untouched.
  expect([pending, approved, deleted].map((list) => list!.map(({ content }) => content))).toEqual([
    ['Likes music'],
    ['Is tired'],
    [],
  ]);
});

/**
 * Listing pages fails altogether here, so a scan has memories alone to go by. Declared below its
 * first use, which works because test bodies run after the module has loaded.
 */
const NO_NOTEBOOK = { notebook: { ...notebookManager, listPages: () => Promise.reject(new Error('none')) } };

// In the first row a key for OpenAI is there, but the provider asked for is not swapped for
// another.
test.each<[string, Partial<SettingsValues>, object, string]>([
  [
    'a missing key',
    { openaiApiKey: 'o', anthropicApiKey: '' },
    { provider: 'Anthropic' },
    'Error: Anthropic API key not configured',
  ],
  ['no key at all', { anthropicApiKey: '' }, {}, 'Error: OpenAI API key not configured'],
  ['a local model that is silent', { useLocalProcessing: true }, {}, 'Error: The local model wrote nothing'],
])('%s ends the scan with a word about it, and the next start tries again', async (...row) => {
  const [, settings, body, progress] = row;
  const { scan, getSettings } = await start(settings);
  const status = await scan(body);
  expect(status.progress).toContain(progress);
  // The status shows when the attempt ended, while the saved date stays null. The saved one
  // decides whether a scan is due, so the next start tries again.
  expect(status.lastScanAt).toEqual(expect.any(String));
  expect(getSettings().keystoneMinerLastScanAt).toBeNull();
  expect(provider.requests).toEqual([]);
});

test('the model that the user chose for the miner is asked', async () => {
  const { scan } = await start({ modelLanes: { keystoneMiner: { active: 'claude-haiku-4-5' } } });
  provider.reply('[]');
  await scan();
  // The lane set for the miner decides the model, though the request names none.
  expect(provider.requests).toMatchObject([{ model: 'claude-haiku-4-5' }]);
});

test('without any text no model is asked', async () => {
  const { scan } = await start({}, NO_NOTEBOOK);
  // The notebook fails and the store is empty. That ends the scan with a plain message instead of
  // an error.
  expect(await scan()).toMatchObject({ progress: 'No data to analyze', lastScanResults: 0 });
  expect(provider.requests).toEqual([]);
});

test('one scan runs at a time', async () => {
  const { api, getStatus } = await start();
  // Holds the model's answer back until `answer` is called, so the first scan is still running
  // when the second is asked for.
  const answer = provider.hold('[]');
  await api.post('/keystone-miner/scan');
  expect(await api.post('/keystone-miner/scan')).toEqual({
    status: 409,
    body: { success: false, error: 'Scan already in progress' },
  });
  // Without this the first scan would not end and the wait below would time out.
  answer();
  await vi.waitFor(async () => expect(await getStatus()).toMatchObject({ scanning: false }));
});

// The interval is 14 days unless set otherwise, and exactly 14 days are enough. A last scan in the
// future counts as due, or a clock once set wrong could hold scans back for long.
test.each<[string, boolean, number | null, boolean]>([
  ['off', false, null, false],
  ['13.9 days after the last', true, 13.9, false],
  ['14 days after the last', true, 14, true],
  ['never scanned', true, null, true],
  ['the last one lies in the future', true, -1, true],
])('the scan at the start, %s', async (_name, isOn, daysAgo, isDue) => {
  // The moment of the check, 90 seconds after the start, so the days are counted to the point
  // where they are compared.
  const startMs = createTestClock().now() + 90_000;
  const { clock, getStatus } = await start({
    keystoneMinerEnabled: isOn,
    keystoneMinerLastScanAt: daysAgo === null ? null : new Date(startMs - daysAgo * DAY_MS).toISOString(),
  });
  await clock.advance(90_000);
  // The job's id remains after a scan has ended, so it shows that one began even if it is already
  // over.
  expect((await getStatus()).jobId !== null).toBe(isDue);
  await vi.waitFor(async () => expect(await getStatus()).toMatchObject({ scanning: false }));
});

// An interval of 0 counts as not given and becomes 14, while -3 is raised to 1. `maxProposals` is
// kept between 1 and 20, and is 5 if not given.
test.each([
  [{}, { enabled: false, intervalDays: 14, maxProposals: 5 }],
  [
    { enabled: 'yes', intervalDays: -3, maxProposals: 50 },
    { enabled: true, intervalDays: 1, maxProposals: 20 },
  ],
  [
    { intervalDays: 0, maxProposals: -1 },
    { enabled: false, intervalDays: 14, maxProposals: 1 },
  ],
])('the settings %j become %j', async (body, stored) => {
  const { api } = await start();
  expect((await api.post('/keystone-miner/settings', body)).body).toEqual({ success: true, ...stored });
  // Read back by a second request, to show that the corrected values were stored and not just
  // answered.
  const { body: answer } = await api.get('/keystone-miner/settings');
  expect(answer).toEqual({ ...stored, lastScanAt: null, lastScanResults: 0 });
});

test('the interview asks for what is missing and proposes what it hears', async () => {
  const { api, basePath, changeLog } = await start();
  await updateIndex(basePath, (index) => upsertPending(index, { content: 'Sails', category: 'preference' }));
  const previousQA = [{ question: 'Where do you live?', answer: 'In Cork' }, 'x'];
  provider.reply(' What do you do? ');
  const asked = await api.post('/keystone-interview/question', { previousQA });
  expect(asked.body).toEqual({ success: true, question: 'What do you do?' });
  // 'Sails' is still waiting for approval, yet the model is told of it, so that it does not ask
  // about it again.
  expect(lastPrompt()).toContain('1. [preference] Sails');
  expect(lastPrompt()).toContain('Q: Where do you live?\nA: In Cork');

  const pair = { question: 'What do you do?', answer: 'I teach' };
  // The same answer comes twice. The first time it becomes a proposal; the second time it is
  // reported as known and waiting, and the index below holds it once.
  for (const known of [{}, { isKnown: true, isWaiting: true }]) {
    provider.reply('{"content": " Teaches ", "category": "hobby", "confidence": "high"}');
    expect((await api.post('/keystone-interview/propose', pair)).body).toEqual({
      success: true,
      proposal: { content: 'Teaches', category: 'identity' },
      ...known,
    });
  }
  // A confidence that is no number falls back to 0.8, and the unknown category 'hobby' to
  // 'identity'.
  expect((await readIndex(basePath)).pending).toMatchObject([
    { content: 'Teaches', source: 'interview', confidence: 0.8, importance: 0.7 },
    { content: 'Sails' },
  ]);
  expect(changeLog[0]).toBe('keystone: Interview proposed: Teaches...');

  // Unusable answers from the model end in a 500 with a message; a request without an answer from
  // the user is refused with 400.
  for (const [answer, error] of [
    ['I cannot.', 'Failed to parse LLM response'],
    ['{"content": " "}', 'No content in proposal'],
  ]) {
    provider.reply(answer!);
    const failed = await api.post('/keystone-interview/propose', pair);
    expect(failed).toEqual({ status: 500, body: { success: false, error } });
  }
  expect(await api.post('/keystone-interview/propose', { question: 'What?' })).toEqual({
    status: 400,
    body: { success: false, error: 'question and answer required' },
  });
});
