import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createTestStore, toLines } from '#store/test-store.js';
import { purgeOldArchived } from '../../memory/archived-purge.js';
import { startTestServer } from '../../server/test-server.js';
import { createArchivedMemoryRoutes } from './archived-memories.js';

const stores = createTestStore();
const DAY_MS = 86_400_000;
const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS).toISOString();

function archived(
  id: string,
  { days = null as number | null, ...fields }: { days?: number | null; [field: string]: unknown } = {},
) {
  const tags = ['dream:archived', 'dream:reason:too_short'];
  if (days !== null) tags.push(`dream:archived-at:${daysAgo(days)}`);
  return { id, type: 'conversation', content: `Memory ${id}`, tags, ...fields };
}

async function openStore(files: Record<string, string>) {
  const { memory } = await stores.open(files);
  const api = await startTestServer(createArchivedMemoryRoutes({ memoryManager: memory, debugLog() {} }));
  return { memory, api };
}

async function openArchive(...entries: object[]) {
  const { memory, api } = await openStore({ 'global/2026-05.jsonl': toLines(...entries) });
  const readTags = async () =>
    Object.fromEntries((await memory.getMemories()).map(({ id, tags }) => [id, tags]));
  return { ...api, memory, readTags, listIds: async () => Object.keys(await readTags()) };
}

test('lists the archive newest first, by page, with the counts of all of it', async () => {
  const { get } = await openArchive(
    archived('a', { timestamp: '2026-01-01T00:00:00.000Z' }),
    archived('b', { timestamp: '2026-03-01T00:00:00.000Z', content: 'x'.repeat(400) }),
    archived('c', { type: 'Memo', tags: ['dream:archived'], timestamp: '2026-02-01T00:00:00.000Z' }),
    { id: 'live', type: 'memo', content: 'Not archived' },
  );
  const facets = { reasons: { too_short: 2, unknown: 1 }, types: { conversation: 2, memo: 1 } };
  const all = await get('/archived-memories');
  expect(all.body).toMatchObject({ total: 3, offset: 0, limit: 50, facets });
  expect(all.body.entries.map(({ id }: { id: string }) => id)).toEqual(['b', 'c', 'a']);
  expect(all.body.entries[0]).toEqual({
    id: 'b',
    timestamp: '2026-03-01T00:00:00.000Z',
    type: 'conversation',
    content: 'x'.repeat(300),
    tags: ['dream:archived', 'dream:reason:too_short'],
    reason: 'too_short',
  });
  for (const [query, total, ids] of [
    ['offset=1&limit=1', 3, ['c']],
    ['reason=too_short&q=MEMORY', 1, ['a']],
    ['type=memo&limit=none', 1, ['c']],
  ]) {
    const { body } = await get(`/archived-memories?${query}`);
    expect(body).toMatchObject({ total, facets });
    expect(body.entries.map(({ id }: { id: string }) => id)).toEqual(ids);
  }
  const searched = await get('/archived-memories?q=MEMORY&reason=unknown');
  expect(searched.body.found).toEqual({
    reasons: { too_short: 1, unknown: 1 },
    types: { conversation: 1, memo: 1 },
  });
  expect((await get('/archived-memories/ids?reason=too_short&limit=1')).body).toEqual({ ids: ['b', 'a'] });
  expect((await get('/archived-memories/b')).body.content).toBe('x'.repeat(400));
  expect((await get('/archived-memories/live')).status).toBe(404);
});

test('a repeated memory tells which one was kept in its place', async () => {
  const copy = (id: string, tags = ['dream:archived', 'dream:reason:duplicate']) =>
    archived(id, { content: 'Water  the\nbeds', timestamp: `2026-0${id}-01T00:00:00.000Z`, tags });
  const { get } = await openArchive(
    copy('1'),
    copy('2'),
    { ...copy('3', []), content: 'water the beds ' },
    { ...copy('4', []), content: 'Water the bees' },
  );
  expect((await get('/archived-memories/1')).body.keptCopy).toMatchObject({ id: '3' });
});

test('a memory in use is forgotten with the whole turn and every copy, but not with what others have said', async () => {
  const tags = ['conversation:garage'];
  const at = (time: string) => ({ timestamp: `2026-05-01T${time}Z`, tags });
  const says = (speaker: string) => [...tags, `speaker:${speaker}`];
  const { post, listIds } = await openArchive(
    { id: 'turn', type: 'conversation', content: 'User: It is 4711\n\nAssistant: Noted.', ...at('10:00:01') },
    { id: 'question', type: 'chat', content: 'It is 4711', ...at('10:00:02'), tags: says('user') },
    { id: 'answer', type: 'chat', content: 'Noted.', ...at('10:00:02'), tags: says('assistant') },
    { id: 'later', type: 'conversation', content: 'User: Thanks\n\nAssistant: Noted.', ...at('10:05:00') },
    { id: 'copy', type: 'chat', content: 'It is 4711' },
    { id: 'other', type: 'chat', content: 'It is 4712' },
  );
  const { body } = await post('/archived-memories/delete', { ids: ['question'], isForgetting: true });
  // The exchange, and the copy.
  expect(body).toEqual({ deleted: 2, requested: 1 });
  expect(await listIds()).toEqual(['later', 'other']);
});

test('with the last words of a chat with Lumora goes the file that bears them as its name', async () => {
  const path = 'Lumora-global/imported/my_code_is_4711.jsonl';
  const said = { id: 'said', type: 'lumora_global_conversation', content: 'My code is 4711' };
  const { memory, api } = await openStore({ [path]: toLines(said) });
  await api.post('/archived-memories/delete', { ids: ['said'], isForgetting: true });
  expect(existsSync(join(memory.baseMemoryPath, path))).toBe(false);
});

test('a restored memory bears no trace of the archive, and is not archived again', async () => {
  const { post, readTags } = await openArchive(archived('a', { days: 3 }), {
    id: 'live',
    type: 'memo',
    content: 'Live',
    tags: ['dream:reason:duplicate', 'kept'],
  });
  expect(await post('/archived-memories/restore', { ids: ['a', 'live', 'gone', 7] })).toEqual({
    status: 200,
    body: { restored: 1, requested: 4 },
  });
  expect(await readTags()).toEqual({ a: ['dream:reviewed'], live: ['kept'] });
});

test.each([
  ['whether archived or not', {}, 2, ['c']],
  [
    'but not what was restored meanwhile, for who looks at the archive',
    { onlyArchived: true },
    1,
    ['a', 'c'],
  ],
])('the listed memories are deleted, %s', async (_case, options, deleted, left) => {
  const { post, listIds } = await openArchive(archived('a'), archived('b'), archived('c'));
  await post('/archived-memories/restore', { ids: ['a'] });
  expect(await post('/archived-memories/delete', { ids: ['a', 'b'], ...options })).toEqual({
    status: 200,
    body: { deleted, requested: 2 },
  });
  expect(await listIds()).toEqual(left);
});

test('with a memory that a nightly run had archived goes what was made from it, unless a copy is kept', async () => {
  const memo = (id: string, ...coveredIds: string[]) => ({
    id,
    type: 'memo',
    content: id,
    data: { coveredIds },
  });
  const repeated = { content: 'Water the beds', tags: ['dream:archived', 'dream:reason:duplicate'] };
  const { post, listIds } = await openArchive(
    archived('surgery'),
    archived('old beds', repeated),
    { id: 'beds', type: 'conversation', content: 'Water the  beds' },
    memo('memo of surgery', 'surgery'),
    memo('memo of beds', 'old beds'),
  );
  const ids = ['surgery', 'old beds'];
  expect((await post('/archived-memories/delete', { ids, onlyArchived: true })).body.deleted).toBe(2);
  expect(await listIds()).toEqual(['beds', 'memo of beds']);
});

test.each([undefined, {}, { ids: [] }, { ids: 'a' }, { ids: Array(201).fill('a') }])(
  'a change of the archive needs 1 to 200 ids',
  async (body) => {
    const { post, listIds } = await openArchive(archived('a'));
    const refusal = { status: 400, body: { error: 'ids array required (1-200)' } };
    expect(await post('/archived-memories/restore', body)).toEqual(refusal);
    expect(await post('/archived-memories/delete', body)).toEqual(refusal);
    expect(await listIds()).toEqual(['a']);
  },
);

test('a memory is purged only after 30 days that began with an earlier purge', async () => {
  const { post, readTags } = await openArchive(
    archived('old', { days: 31 }),
    archived('older', { days: 40 }),
    archived('young', { days: 29 }),
    archived('new'),
    archived('odd', { tags: ['dream:archived', 'dream:archived-at:soon'] }),
    // The list does not show it, and so it is not counted, and takes no memory's place.
    archived('link', { days: 50, type: 'related_edge' }),
    { id: 'live', type: 'memo', content: 'Live', tags: [`dream:archived-at:${daysAgo(90)}`] },
  );
  const counts = { archived: 5, newlyStamped: 2, alreadyStamped: 3, eligible: 2, retentionDays: 30 };
  const before = await readTags();
  expect((await post('/archived-memories/purge')).body).toEqual({
    ...counts,
    dryRun: true,
    capped: 0,
    deleted: 0,
    maxDeletePerRun: 2000,
  });
  expect(await readTags()).toEqual(before);

  const purge = () => post('/archived-memories/purge', { dryRun: false, maxDeletePerRun: 1 });
  expect((await purge()).body).toMatchObject({ ...counts, capped: 1, deleted: 1 });
  const after = await readTags();
  expect(Object.keys(after)).toEqual(['old', 'young', 'new', 'odd', 'live']);
  expect((await purge()).body).toMatchObject({ newlyStamped: 0, eligible: 1, deleted: 1 });
  expect((await readTags()).odd).toEqual(after.odd);
});

test.each([null, '', 'soon', true, {}, '30'])(
  'the retention time %j never means "at once"',
  async (retentionDays) => {
    const { post, memory, listIds } = await openArchive(archived('a', { days: 1 }));
    const kept = { retentionDays: 30, deleted: 0 };
    const { body } = await post('/archived-memories/purge', { dryRun: false, retentionDays });
    expect(body).toMatchObject(kept);
    const options = { retentionDays: retentionDays as number };
    expect(await purgeOldArchived({ memoryManager: memory }, options)).toMatchObject(kept);
    expect(await listIds()).toEqual(['a']);
  },
);

test('a retention time of 0 spares what this run stamps', async () => {
  const { post, listIds } = await openArchive(archived('a', { days: 0 }), archived('b'));
  const { body } = await post('/archived-memories/purge', { dryRun: false, retentionDays: 0 });
  expect(body).toMatchObject({ newlyStamped: 1, deleted: 1 });
  expect(await listIds()).toEqual(['b']);
});

test('a memory that is restored while a purge runs is not lost', async () => {
  const ids = Array.from({ length: 50 }, (_, number) => `m${number}`);
  const { post, readTags } = await openArchive(...ids.map((id) => archived(id, { days: 40 })));
  const [restored, purged] = await Promise.all([
    post('/archived-memories/restore', { ids }),
    post('/archived-memories/purge', { dryRun: false }),
  ]);
  const kept = Object.values(await readTags());
  expect(kept).toHaveLength(restored.body.restored);
  expect(restored.body.restored + purged.body.deleted).toBe(50);
  expect(new Set(kept.flat())).toEqual(new Set(kept.length > 0 ? ['dream:reviewed'] : []));
});
