import { writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import type { DailyInsight } from '#shared/profile/daily-insight.js';
import { DAY_MS } from '#shared/values/durations.js';
import { createTestStore } from '#store/test-store.js';
import { startTestServer } from '../../server/test-server.js';
import { createDefaultSettings } from '../../settings/default-settings.js';
import type { SettingsValues } from '../../settings/settings.js';
import { startFakeProvider } from '../../testing/fake-provider.js';
import { createTestErrands } from '../../utils/jobs/errands/test-errands.js';
import * as keystoneIndexUtils from '../../utils/knowledge/keystones/keystone-index.js';
import { createTestWriter } from '../../utils/models/model-policy/test-writer.js';
import { createDailyInsightRoutes } from './index.js';

const stores = createTestStore();
const provider = await startFakeProvider();
afterAll(() => provider.stop());
beforeEach(() => provider.reset());

/** At noon, so that it is the same day all over the world but for its edges. */
const NOON = Date.UTC(2026, 0, 3, 12);

async function start(changes: Partial<SettingsValues> = {}, count = 50) {
  const { memory, basePath } = await stores.open();
  const settings = { ...createDefaultSettings(basePath), anthropicApiKey: 'a', ...changes };
  const clock = createTestClock(NOON, Math.random);
  const addMemories = async (from: number, to: number) => {
    for (let index = from; index < to; index += 1) {
      const timestamp = new Date(NOON - (index + 2) * DAY_MS).toISOString();
      await memory.addMemory({ type: 'memory', content: `Note ${index}`, timestamp });
    }
  };
  await addMemories(0, count);
  const changeLog: string[] = [];
  const api = await startTestServer(
    createDailyInsightRoutes({
      memoryManager: memory,
      // What a test leaves out, the code under test does not use.
      settingsManager: { getSettings: () => settings } as never,
      resolvedPaths: { memoryPath: basePath } as never,
      keystoneIndexUtils,
      getKeystoneBaseDir: () => basePath,
      writeText: createTestWriter({ getSettings: () => settings, baseUrls: provider.baseUrls }).writeText,
      recordChange: (...change) => void changeLog.push(change.join(': ')),
      clock,
      errands: createTestErrands(),
      debugLog() {},
    }),
  );
  const generate = (body?: object) => api.post('/daily-insight/generate', body);
  const listHistory = async (query = '') => (await api.get(`/daily-insights/history?${query}`)).body;
  return { api, memory, basePath, clock, changeLog, addMemories, generate, listHistory };
}

const reply = (content: string, more: object = {}) =>
  provider.reply(`Here you are:\n${JSON.stringify({ content, sourceMemoryIndices: [2, 41], ...more })}`);
const prompts = () =>
  provider.requests.map(({ body }) => JSON.stringify(body).replaceAll('\\n', '\n').replaceAll('\\"', '"'));

test('the fiftieth text of their own unlocks the insight for the user, who pays for one a day', async () => {
  const { api, generate, addMemories, clock, changeLog, memory, listHistory } = await start({}, 49);
  await memory.addMemory({ type: 'memo', content: 'By a model' });
  const locked = { current: 49, memoriesNeeded: 1 };
  expect((await api.get('/daily-insight/today')).body).toEqual({ state: 'locked', threshold: 50, ...locked });
  expect(await generate()).toEqual({ status: 403, body: { error: 'locked', ...locked } });
  await addMemories(49, 50);
  expect((await api.get('/daily-insight/today')).body).toEqual({
    state: 'available',
    flavor: 'values',
    lumoraActive: false,
  });

  reply('Since October you write notes.');
  const [first, second] = await Promise.all([generate(), generate()]);
  expect(first).toEqual(second);
  const { insight }: { insight: DailyInsight } = first.body;
  expect(insight).toMatchObject({
    content: 'Since October you write notes.',
    flavor: 'values',
    insightDate: '2026-01-03',
    lumoraVoiced: false,
    nearDuplicate: false,
  });
  expect(changeLog).toEqual(['daily-insight: Revealed values: Since October you write notes.']);
  expect(await generate({ regenerate: 'true' })).toEqual({
    status: 200,
    body: { insight, idempotent: true },
  });
  expect(provider.requests).toHaveLength(1);

  const { body } = await api.get(`/daily-insight/provenance/${insight.id}`);
  const [source] = body.sources;
  expect(prompts()[0]).toMatch(new RegExp(`\\[2 \\| type: memory \\| \\S+\\] ${source.content}\n`));
  expect(await api.get(`/daily-insight/provenance/${source.id}`)).toMatchObject({ status: 404 });

  await clock.advance(60_000);
  reply('Rain made you plan a boat.');
  const other = (await generate({ regenerate: true })).body.insight;
  expect((await api.get('/daily-insight/today')).body).toEqual({ state: 'revealed', insight: other });
  expect(await listHistory('limit=-5')).toEqual({ insights: [other], total: 2 });
  expect(await listHistory('flavor=pattern')).toEqual({ insights: [], total: 0 });
  expect((await api.delete('/daily-insight/today')).body).toEqual({ ok: true, deleted: 1, id: other.id });
  expect((await api.get('/daily-insight/today')).body).toEqual({ state: 'revealed', insight });
  await clock.advance(DAY_MS);
  expect((await api.get('/daily-insight/today')).body.state).toBe('available');
});

test('an echo of an earlier insight is tried again, and the model is never shown the earlier text', async () => {
  const { generate } = await start();
  reply('In May you met Clara at the harbour.');
  await generate();
  reply('In May you met Clara at the harbour.');
  reply('Four notes of November are about rain.');
  const { insight } = (await generate({ regenerate: true })).body;
  expect(insight).toMatchObject({ content: 'Four notes of November are about rain.', nearDuplicate: false });
  expect(prompts()).toHaveLength(3);
  expect(prompts()[2]).toContain('Subjects: May, Clara\nFramings: values');
  expect(prompts()[2]).not.toContain('you met Clara');
  reply('In May you met Clara at the harbour.');
  reply('In May you met Clara at the old harbour.');
  expect((await generate({ regenerate: true })).body.insight).toMatchObject({ nearDuplicate: true });
});

test('an anniversary in the life of the user claims the day', async () => {
  const { generate, memory } = await start();
  const add = (content: string, timestamp: string, fields = {}) =>
    memory.addMemory({ type: 'memory', content, timestamp, ...fields });
  await add('Ordinary day', '2024-01-03T12:00:00.000Z');
  await add('Another day', '2024-01-05T12:00:00.000Z');
  reply('Two years ago today was ordinary.');
  expect((await generate()).body.insight.flavor).toBe('values');
  expect(prompts()[0]).toContain('[1 | type: memory | 2024-01-03 | 2 years ago today] Ordinary day');

  const event = (date: string) => ({ type: 'timeline_event', tags: [`timeline-date:${date}`] });
  await add('Founded the club', '2025-06-01T00:00:00.000Z', event('2010-01'));
  await add('Born', '2025-06-01T00:00:00.000Z', event('1980'));
  reply('Sixteen years ago you founded the club.', { sourceMemoryIndices: [1] });
  const { insight } = (await generate({ regenerate: true })).body;
  expect(insight.flavor).toBe('onthisday');
  expect(prompts()[1]).toContain(
    '[1 | type: timeline_event | 2010-01 | 16 years ago today] Founded the club',
  );
  expect(prompts()[1]).toContain('"N years ago this month, you…"');
  expect(prompts()[1]).not.toContain('1980 |');
});

test('Lumora speaks with the model that was chosen for her, unless insights have one of their own', async () => {
  const settings: Partial<SettingsValues> = { preferredModel: 'claude-sonnet-4-6' };
  const { generate, basePath, api } = await start(settings);
  await writeFile(join(dirname(basePath), 'lumora-identity-brief.json'), '{"brief":" I like harbours. "}');
  const keystones = [{ id: 'k1', content: 'Sails', category: 'identity', importance: 0.9 }];
  await keystoneIndexUtils.writeIndexAtomic(basePath, { approved: keystones });
  expect((await api.get('/daily-insight/today')).body).toMatchObject({ lumoraActive: true });
  reply('You sail since May.', { sourceKeystoneIndices: [1] });
  const { insight } = (await generate()).body;
  expect(insight).toMatchObject({ lumoraVoiced: true, authorModel: 'claude-sonnet-4-6' });
  expect(prompts()[0]).toContain('(your synthesized self):\nI like harbours.');
  const { body } = await api.get(`/daily-insight/provenance/${insight.id}`);
  expect(body.keystones).toEqual(keystones);

  const pinned = await start({ ...settings, modelLanes: { dailyInsight: { active: 'claude-haiku-4-5' } } });
  await writeFile(join(dirname(pinned.basePath), 'lumora-identity-brief.json'), '{"brief":"Me"}');
  reply('You row since May.');
  expect((await pinned.generate()).body.insight.authorModel).toBe('claude-haiku-4-5');
});

test.each<[string, Partial<SettingsValues>, () => void, string]>([
  ['no usable answer', {}, () => ['Sorry.', '{"content":" "}'].map((text) => provider.reply(text)), 'usable'],
  ['a refused key', {}, () => provider.fail(401), 'Invalid API key'],
  ['no key', { anthropicApiKey: '' }, () => {}, 'No configured LLM provider'],
  ['a local model that is not there', { useLocalProcessing: true }, () => {}, 'The local model returned'],
])('%s is told, and nothing is stored', async (_case, settings, answer, error) => {
  const { generate, listHistory } = await start(settings);
  answer();
  expect(await generate()).toEqual({ status: 500, body: { error: expect.stringContaining(error) } });
  expect((await listHistory()).total).toBe(0);
});

test('an insight that the user has removed shows nowhere, and makes room for another one', async () => {
  const { api, generate, memory, listHistory } = await start();
  reply('You like the pier.');
  const { insight } = (await generate()).body;
  await memory.addTagsBatch([{ id: insight.id, tag: 'dream:archived' }]);
  expect((await listHistory()).total).toBe(0);
  expect((await api.get('/daily-insight/today')).body.state).toBe('available');
});

test('an insight does not tell of what was deleted while it was written', async () => {
  const { generate, memory, listHistory } = await start();
  const answer = provider.hold('{"content":"In October you wrote a note.","sourceMemoryIndices":[2]}');
  const writing = generate();
  await expect.poll(() => provider.requests.length).toBe(1);
  const [, text] = /\[2 \| [^\]]*\] (Note \d+)\n/.exec(prompts()[0]!)!;
  const { id } = (await memory.getMemories()).find(({ content }) => content === text)!;
  await memory.deleteEntriesBatch([id]);
  answer();
  expect(await writing).toMatchObject({ status: 409 });
  expect((await listHistory()).total).toBe(0);
});
