/*
 * Tests how briefs of threads are written, kept on disk, turned into summaries of quiet threads
 * and dropped on deletion. Each test starts with `openThreads`, which resets provider and keys,
 * stores one turn of conversation g1 and starts the briefs on a clock that moves only when told.
 * `talk` then counts turns and `advance` lets idle checks and delayed writes fall due. Results are
 * read from the maps, the file, the memory store and the requests that reached the provider.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { createTestStore } from '#store/test-store.js';
import { createTestHost } from '../../server/test-host.js';
import type { SettingsValues } from '../../settings/settings.js';
import { startFakeProvider } from '../../testing/fake-provider.js';
import { archiveTags } from '../../utils/jobs/dream-cycle/quality/archive-memories.js';
import type { LocalGeneration } from '../../utils/models/local-models/local-generation-types.js';
import { createTestWriter } from '../../utils/models/model-policy/test-writer.js';
import { createThreadBriefs } from './thread-briefs.js';

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
/**
 * Keys for two providers, so that a second request would show if a failure were passed on to the
 * other one.
 */
const KEYS = { openaiApiKey: 'sk-open', anthropicApiKey: 'sk-ant' };
/**
 * Three messages are the fewest for which a quiet thread without a brief gets one. The system
 * message counts towards them but never reaches the prompt.
 */
const TALK = [
  { role: 'system', content: 'Be kind.' },
  { role: 'user', content: 'Plan the regatta' },
  { role: 'assistant', content: 'In June, then.' },
];

const stores = createTestStore();
const provider = await startFakeProvider();
const host = await createTestHost();
afterAll(() => Promise.all([provider.stop(), host.remove()]));

type Options = {
  settings?: Partial<SettingsValues>;
  /**
   * A string is written as it stands, which allows broken JSON; anything else is turned into JSON
   * first.
   */
  file?: unknown;
  tryRoutedLocal?: LocalGeneration['tryRoutedLocal'];
};

async function openThreads({ settings = KEYS, file, tryRoutedLocal }: Options = {}) {
  provider.reset();
  // The settings host is shared by the tests, so what an earlier one switched on is switched off
  // here before its own settings are laid over it.
  const noSettings = { openaiApiKey: '', anthropicApiKey: '', useLocalProcessing: false, redactPII: false };
  await host.settings.saveSettings({ ...noSettings, ...settings });
  const { memory, basePath } = await stores.open();
  // The idle check sums up a thread with a `graphId` only while memory still holds a turn of that
  // conversation. Without this entry no thread of g1 would get a summary.
  const turn = await memory.addMemory({
    type: 'conversation',
    content: 'User: Plan the regatta\n\nAssistant: In June, then.',
    tags: ['conversation:g1'],
  });
  const path = join(dirname(basePath), 'thread-briefs.json');
  await mkdir(dirname(path), { recursive: true });
  // Has to be on disk before `createThreadBriefs` runs, since the briefs are restored while it is
  // being set up.
  if (file) await writeFile(path, typeof file === 'string' ? file : JSON.stringify(file));
  // Months count from 0, so this is noon on 15 May 2026, the time that the expected dates below
  // are reckoned from.
  const clock = createTestClock(Date.UTC(2026, 4, 15, 12));
  const started: unknown[] = [];
  const getSettings = () => host.settings.getSettings();
  const { writeText, usage } = createTestWriter({ getSettings, baseUrls: provider.baseUrls, tryRoutedLocal });
  const threads = createThreadBriefs({
    // The clock does not hand back the promises of the tasks it starts. They are collected here so
    // that `advance` can wait for their reads and writes, too.
    debugLog() {},
    clock: { ...clock, after: (delayMs, task) => clock.after(delayMs, () => started.push(task())) },
    memoryManager: memory,
    resolvedPaths: { memoryPath: basePath, projectsPath: '', codebasePath: '' },
    settingsManager: { getSettings },
    writeText,
  });

  return {
    ...threads,
    memory,
    turn,
    usage,
    /** To the end of all that falls due on the way. */
    async advance(byMs: number) {
      await clock.advance(byMs);
      await Promise.all(started);
    },
    // Starts the turns together and waits for all of them, including a brief that one of them sets
    // off. An empty text means that the thread is known but has no brief yet.
    async talk(turns: number, threadId = 'thread-1', messages: unknown[] = TALK, turnId = 't1') {
      const place = { graphId: 'g1', turnIds: [turnId] };
      await Promise.all(Array.from({ length: turns }, () => threads.countTurn(threadId, messages, place)));
      return threads.threadBriefs.get(threadId)?.brief;
    },
    readFile: async () => JSON.parse(await readFile(path, 'utf8')),
    readSummaries: async () =>
      (await memory.getMemories()).filter(({ type }) => type === 'conversation_summary'),
  };
}

test('every fifth turn renews the brief of a thread; turns during that do not count', async () => {
  const { talk, countTurn, threadBriefs, usage } = await openThreads();
  provider.reply('- GOAL: a regatta');
  expect(await talk(4)).toBe('');
  // Not awaited, so that the next five turns arrive while the brief is still being written.
  const fifth = countTurn('thread-1', TALK);
  await talk(5);
  await fifth;
  expect(threadBriefs.get('thread-1')?.brief).toBe('- GOAL: a regatta');
  expect(provider.requests).toHaveLength(1);
  expect(provider.requests[0]).toMatchObject({ provider: 'openai', model: 'gpt-5.6-luna' });
  expect(JSON.stringify(provider.requests[0]?.body)).toContain(
    'Conversation:\\nuser: Plan the regatta\\nassistant: In June, then.',
  );
  expect(usage).toMatchObject([{ provider: 'openai', model: 'gpt-5.6-luna', feature: 'thread-brief' }]);

  // Had the five turns during the writing counted, the renewal would already come within these
  // four. It comes with the fifth one after the brief was done.
  provider.reply('- GOAL: a race');
  expect(await talk(4)).toBe('- GOAL: a regatta');
  expect(await talk(1)).toBe('- GOAL: a race');
});

test('a failed renewal keeps the earlier brief, also on disk, and asks no other provider', async () => {
  const { talk, threadBriefs, cleanup, readFile } = await openThreads();
  provider.reply('- GOAL: a regatta');
  await talk(5);
  provider.fail(500);
  expect(await talk(5)).toBe('- GOAL: a regatta');
  // A failed try starts the count anew as well, while text and date of the brief stay as they
  // were.
  expect(threadBriefs.get('thread-1')?.turnsSinceUpdate).toBe(0);
  expect(provider.requests).toHaveLength(2);
  // The clock has not moved, so no delayed write has fallen due; it is `cleanup` that brings the
  // brief to disk.
  await cleanup();
  expect(await readFile()).toEqual({
    'thread-1': {
      brief: '- GOAL: a regatta',
      turnsSinceUpdate: 0,
      lastUpdated: '2026-05-15T12:00:00.000Z',
      madeFrom: ['t1'],
    },
  });
});

// Both cases end before any request: a Google key alone does not count as having a small model,
// and system messages are left out of the excerpt, which is then empty.
test.each([
  ['without a key', { googleApiKey: 'key' }, TALK],
  ['of system messages only', KEYS, [{ role: 'system', content: 'Be kind.' }]],
])('a thread %s has no brief, and is tried again', async (_case, settings, messages) => {
  const { talk, cleanup, readFile } = await openThreads({ settings });
  expect(await talk(5, 'thread-1', messages)).toBe('');
  expect(provider.requests).toEqual([]);
  await cleanup();
  // The thread is in the map, but an entry with an empty brief is not written.
  expect(await readFile()).toEqual({});
  await host.settings.saveSettings(KEYS);
  provider.reply('- GOAL: a regatta');
  expect(await talk(5)).toBe('- GOAL: a regatta');
});

test('a brief tells of the talk, not of the files and pictures that went along', async () => {
  const { talk } = await openThreads();
  const picture = { type: 'image', source: { type: 'base64', data: 'iVBORw0KGgo=' } };
  const said = { type: 'text', text: '[2026-05-15 12:00] Is this boat safe?' };
  // The 300 letters of the file are as many as a message may have in the excerpt. If they were not
  // taken off before the cut, the question after them would be lost.
  await talk(5, 'thread-1', [
    {
      role: 'user',
      content: `### File Context: boats.md\n\n${'x'.repeat(300)}\n\n[2026-05-15 11:00] Which boat?`,
    },
    { role: 'user', content: [{ type: 'text', text: '# File Attachments\n\n' }, picture, said] },
  ]);
  expect(JSON.stringify(provider.requests)).toContain(
    'Conversation:\\nuser: [2026-05-15 11:00] Which boat?\\nuser: [2026-05-15 12:00] Is this boat safe?',
  );
});

test('what is masked in a chat is masked in its brief', async () => {
  const { talk } = await openThreads({ settings: { ...KEYS, redactPII: true } });
  await talk(5, 'thread-1', [{ role: 'user', content: 'Write to bob@example.org' }]);
  expect(JSON.stringify(provider.requests)).toContain('user: Write to [EMAIL 1]');
});

test.each([
  ['- GOAL: kept at home', '- GOAL: kept at home'],
  [null, ''],
])(
  'where the user chose a local model, no provider is asked, also when it writes %j',
  async (text, brief) => {
    const asked: object[] = [];
    const { talk } = await openThreads({
      settings: { ...KEYS, modelLanes: { threadBrief: { active: 'local:small.gguf' } } },
      // Null stands for a local model that gives no answer. The brief then stays empty, although
      // keys for two providers are set.
      tryRoutedLocal: async (request) => {
        asked.push(request);
        return text === null ? null : { text, isTruncated: false };
      },
    });
    expect(await talk(5)).toBe(brief);
    expect(asked).toMatchObject([{ routed: 'local:small.gguf', feature: 'thread-brief', maxTokens: 300 }]);
    expect(provider.requests).toEqual([]);
    // `openThreads` does not reset the lanes, so the choice would otherwise hold for the tests
    // that follow.
    await host.settings.saveSettings({ modelLanes: {} });
  },
);

// The settings lead to a provider's model here, but `isLocal` overrides them and asks for any
// local model. As that one answers nothing, the brief stays empty, and `isGenerating` has to be
// false again or the thread could not be tried later.
test('what was said to a local model is summed up by one, whatever the settings say', async () => {
  const asked: object[] = [];
  const { countTurn, threadBriefs } = await openThreads({
    tryRoutedLocal: async (request) => {
      asked.push(request);
      return null;
    },
  });
  for (let turn = 0; turn < 5; turn += 1) await countTurn('private', TALK, { isLocal: true });
  expect(asked).toMatchObject([{ routed: 'local:*' }]);
  expect(threadBriefs.get('private')).toMatchObject({ brief: '', isGenerating: false });
  expect(provider.requests).toEqual([]);
});

test('a thread that goes quiet is summed up in memory once, and forgotten after an hour', async () => {
  const threads = await openThreads();
  const { talk, advance, readSummaries, threadBriefs, threadLastActivity, readFile, turn } = threads;
  provider.reply('- GOAL: a regatta');
  await talk(5);
  await advance(9 * MINUTE_MS);
  expect(await readSummaries()).toEqual([]);
  // Now 19 minutes after the last turn, past the 10 that make a thread idle. `periodEnd` still
  // tells the time of that turn, not of the check, and `turnCount` is the number of messages in
  // `TALK`.
  await advance(10 * MINUTE_MS);
  expect(await readSummaries()).toMatchObject([
    {
      content: '- GOAL: a regatta',
      tags: ['conversation_summary', 'conversation:thread-1', 'thread:thread-1', 'conversation:g1'],
      data: {
        derived: true,
        coveredIds: [turn.id],
        sourceGraphId: 'g1',
        threadId: 'thread-1',
        sourceProjectId: null,
        turnCount: 3,
        periodEnd: '2026-05-15T12:00:00.000Z',
      },
    },
  ]);

  // At 79 minutes the thread is past the hour, which counts from its last turn and not from its
  // summary. The checks in between add no second summary, because the thread is marked as
  // archived.
  await advance(HOUR_MS);
  expect([threadBriefs.size, threadLastActivity.size]).toEqual([0, 0]);
  expect(await readSummaries()).toHaveLength(1);
  expect(await readFile()).toEqual({});
});

// One turn makes no brief, so the idle check has to ask for it. Two messages are too few. In the
// last case there are four, but three are context blocks, and the one that is left is below the
// two that are needed.
test.each([
  { messages: TALK, isSummedUp: true },
  { messages: TALK.slice(1), isSummedUp: false },
  {
    messages: [...Array(3).fill({ role: 'user', content: '### Keystone Memories\n- sails' }), TALK[1]],
    isSummedUp: false,
  },
])('a quiet thread without a brief: $isSummedUp', async ({ messages, isSummedUp }) => {
  const { talk, advance, threadLastActivity, readSummaries } = await openThreads();
  provider.reply('- GOAL: a regatta');
  await talk(1, 'thread-1', messages);
  await advance(10 * MINUTE_MS);
  // Holds in all three cases: the mark is set before the try, so a thread that gave no summary is
  // not tried again at every check.
  expect(threadLastActivity.get('thread-1')?.archived).toBe(true);
  expect(provider.requests).toHaveLength(isSummedUp ? 1 : 0);
  expect(await readSummaries()).toHaveLength(isSummedUp ? 1 : 0);
});

test('what the user has taken back by changing a question is not summed up', async () => {
  const { talk, advance, readSummaries } = await openThreads();
  provider.reply('- GOAL: a regatta');
  provider.reply('- GOAL: a picnic');
  await talk(5);
  // The changed question comes with turn t2, while the brief was made from t1 and so no longer
  // fits. One turn does not renew it; the idle check does, and gets the second reply.
  await talk(1, 'thread-1', [TALK[0], { role: 'user', content: 'Plan the picnic' }, TALK[2]], 't2');
  await advance(10 * MINUTE_MS);
  expect(await readSummaries()).toMatchObject([{ content: '- GOAL: a picnic' }]);
});

type Way = (memory: MemoryManager, id: string) => Promise<unknown>;

// Each way takes away the one stored turn of g1, or tells that its conversation is gone, and all
// must have the same effect on the briefs.
test.each<[string, Way]>([
  ['deleted', (memory, id) => memory.deleteEntriesBatch([id])],
  ['forgotten with its copies', (memory, id) => memory.forgetEntries([id])],
  ['moved to the archive', (memory, id) => memory.addTagsBatch(archiveTags(id, 'deleted'))],
  ['deleted with its project', (memory) => memory.endTags('project:p1', 'conversation:g1')],
  ['deleted on the canvas', (memory) => memory.tellDeleted({ conversations: new Set(['g1']) })],
])('what is %s is told and summed up no more', async (_way, remove) => {
  const { talk, countTurn, advance, memory, turn, ...threads } = await openThreads();
  provider.reply('- GOAL: a regatta');
  provider.reply('- GOAL: a garden');
  await talk(5);
  for (let turns = 0; turns < 5; turns += 1) await countTurn('other', TALK, { graphId: 'g2' });
  // One is being written, and another one would be in ten minutes.
  const answer = provider.hold('- GOAL: a regatta');
  // Three threads of g1 are at different stages: thread-1 has a brief, this one waits for its
  // answer, and the short one has had a single turn. Only the thread of g2 may stay.
  const late = talk(5, 'late');
  await talk(1, 'short');
  // The removal must not come before the third request is out, or it would not meet a brief that
  // is being written.
  await expect.poll(() => provider.requests.length).toBe(3);
  await remove(memory, turn.id);
  // Read without moving the clock, so the removal itself must have written the file and not left
  // it to the delay.
  expect(Object.keys(await threads.readFile())).toEqual(['other']);
  answer();
  await late;
  // The answer arrived after the removal and must not bring the late thread back.
  expect([...threads.threadBriefs.keys()]).toEqual(['other']);
  // The other thread goes quiet as well, but memory holds no turn of g2, so it gets no summary
  // either.
  await advance(20 * MINUTE_MS);
  expect(await threads.readSummaries()).toEqual([]);
  expect(provider.requests).toHaveLength(3);
});

test('a chat that memory does not hold any more is summed up no more, though its canvas does', async () => {
  const { talk, advance, memory, turn, readSummaries } = await openThreads();
  // Deleted before the thread is first seen, so there is nothing to drop at that moment. The idle
  // check has to find out by itself that no turn is left.
  await memory.deleteEntriesBatch([turn.id]);
  await talk(1);
  await advance(20 * MINUTE_MS);
  expect(provider.requests).toEqual([]);
  expect(await readSummaries()).toEqual([]);
});

test('a thread that is deleted as its summary begins is told to no model, and may have a brief later', async () => {
  const { talk, advance, memory } = await openThreads();
  provider.reply('- GOAL: a regatta');
  await talk(1);
  await advance(9 * MINUTE_MS);
  // Not awaited, so that the deletion is told while the check is under way. After reading memory
  // the check compares its activity entry with the one in the map, and stops before a model is
  // asked. The reply is thus still there for the five turns below.
  const summary = advance(MINUTE_MS);
  await memory.tellDeleted({ conversations: new Set(['g1']) });
  await summary;
  expect(provider.requests).toEqual([]);
  expect(await talk(5)).toBe('- GOAL: a regatta');
});

test('a restart keeps the briefs of the last two days', async () => {
  const briefOf = (lastUpdated?: string) => ({ brief: 'b', turnsSinceUpdate: 2, lastUpdated });
  // The limit is noon on 13 May: 47 hours are kept, 49 are not. The entry without a date counts as
  // new, while an unreadable date or an empty text drops the entry.
  const { threadBriefs } = await openThreads({
    file: {
      recent: briefOf('2026-05-13T13:00:00.000Z'),
      old: briefOf('2026-05-13T11:00:00.000Z'),
      undated: briefOf(),
      unreadable: briefOf('yesterday'),
      empty: { ...briefOf(), brief: '' },
    },
  });
  expect([...threadBriefs.keys()]).toEqual(['recent', 'undated']);
  expect(threadBriefs.get('recent')).toMatchObject({ brief: 'b', turnsSinceUpdate: 2, isGenerating: false });
  // A file that breaks off in the middle gives an empty map and does not keep the briefs from
  // starting.
  expect((await openThreads({ file: '{"recent": {"bri' })).threadBriefs.size).toBe(0);
});

test('of more than 200 threads the one that was seen first is dropped', async () => {
  const { talk, threadLastActivity, threadBriefs } = await openThreads();
  for (let number = 0; number < 200; number++) await talk(1, `thread-${number}`);
  // Makes thread-0 the one that was active last. It is dropped all the same when the 201st thread
  // comes, since the order of first sight decides.
  await talk(4, 'thread-0');
  await talk(5, 'newest');
  expect([threadLastActivity.size, threadLastActivity.has('thread-0')]).toEqual([200, false]);
  expect([threadBriefs.size, threadBriefs.has('thread-0')]).toEqual([200, false]);
});
