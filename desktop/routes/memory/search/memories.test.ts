import { Router } from 'express';
import { expect, test } from 'vitest';
import { createTestStore, toLines } from '#store/test-store.js';
import { startTestServer } from '../../../server/test-server.js';
import { createMemoryInfoRoute } from './memory-info.js';
import { createMemoRoutes } from './memos.js';
import { createPlainSearchRoutes } from './plain-searches.js';

const stores = createTestStore();

async function openMemories(...entries: object[]) {
  const { memory: memoryManager } = await stores.open({ 'global/2026-05.jsonl': toLines(...entries) });
  const router = Router();
  router.use(createMemoRoutes({ memoryManager }));
  router.use(createMemoryInfoRoute({ memoryManager }));
  router.use(createPlainSearchRoutes({ memoryManager }));
  const { get } = await startTestServer(router);
  return async (path: string) => (await get(path)).body;
}

const edge = (fromId: string, toId: string, reason = 'lexical_recent') => ({
  id: `${fromId}-${toId}`,
  type: 'related_edge',
  content: JSON.stringify({ fromId, toId, reason }),
});
const talk = (id: string, fields: object = {}) => ({
  id,
  type: 'conversation',
  content: `Talk ${id}`,
  ...fields,
});
const memo = (id: string, fields: object = {}) => ({ ...talk(id, fields), type: 'memo' });

const idsOf = (entries: { id: string }[]) => entries.map(({ id }) => id);

test('lists memos newest first, archived ones too', async () => {
  const get = await openMemories(
    memo('a', { timestamp: '2026-01-01T00:00:00.000Z', tags: ['project:p1'] }),
    talk('b'),
    memo('c', { timestamp: '2026-02-01T00:00:00.000Z', tags: ['dream:archived'] }),
    memo('d'),
  );
  expect(await get('/list-memos?max=0')).toEqual({
    memos: [{ id: 'c', timestamp: '2026-02-01T00:00:00.000Z', content: 'Talk c', tags: ['dream:archived'] }],
    total: 3,
  });
  expect(idsOf((await get('/list-memos?max=many')).memos)).toEqual(['c', 'a', 'd']);
  expect(idsOf((await get('/list-memos?q=TALK%20A&projectId=p1')).memos)).toEqual(['a']);
});

test('a memo leads to what it sums up, else to what it is linked with', async () => {
  const get = await openMemories(
    memo('m1'),
    edge('m1', 't1'),
    edge('m1', 't2', 'consolidated_summary'),
    edge('m1', 't3', 'consolidated_summary'),
    edge('m1', 't2', 'consolidated_summary'),
    edge('m1', 'gone', 'consolidated_summary'),
    { id: 'torn', type: 'related_edge', content: '{"fromId": "m1"' },
    memo('m2'),
    edge('m2', 't1'),
    edge('t3', 'm2'),
    ...['t1', 't2', 't3'].map((id) => talk(id)),
  );
  const linked = await get('/memo/m1/linked');
  expect(linked).toMatchObject({ memo: { id: 'm1' }, originals: [{ id: 't2' }, { id: 't3' }], count: 2 });
  expect(idsOf((await get('/memo/m1/linked?max=1')).originals)).toEqual(['t2']);
  expect(idsOf((await get('/memo/m2/linked')).originals)).toEqual(['t1']);
  expect(idsOf((await get('/memo/m2/linked?reverse=1')).originals)).toEqual(['t1', 't3']);
  expect(await get('/memo/none/linked')).toEqual({ memo: null, originals: [], count: 0 });
  expect(await get('/memo/%20/linked')).toEqual({ error: 'memo id required' });

  expect(await get('/memory/t3/neighbors')).toMatchObject({
    id: 't3',
    count: 2,
    neighbors: [{ id: 'm1' }, { id: 'm2' }],
  });
  expect(idsOf((await get('/memory/t3/neighbors?max=1')).neighbors)).toEqual(['m1']);
});

test('tells what the store holds', async () => {
  const get = await openMemories(
    talk('a', { tags: ['source:chatgpt', 'identity', 'summary'], timestamp: '2026-02-01T00:00:00+01:00' }),
    talk('b', { tags: ['source:claude-code'], timestamp: '1970-01-01T00:00:00.000Z' }),
    memo('c', { tags: ['source:chatgpt', 'dream:archived'], timestamp: 'soon' }),
    { ...talk('d', { timestamp: '2026-03-01T00:00:00.000Z' }), type: 'milestone' },
    edge('a', 'b'),
  );
  expect(await get('/memory-info')).toEqual({
    totalEntries: 5,
    contentEntries: 4,
    liveEntries: 3,
    memoCount: 1,
    edgeCount: 1,
    typeCounts: { conversation: 2, memo: 1, milestone: 1, related_edge: 1 },
    uniqueTags: 5,
    relevantMemories: 2,
    timeRange: { start: '2026-01-31T23:00:00.000Z', end: '2026-03-01T00:00:00.000Z' },
    sources: ['Chatgpt', 'Claude-code'],
  });
  const getFromEmpty = await openMemories();
  expect(await getFromEmpty('/memory-info')).toMatchObject({
    timeRange: { start: 'Unknown', end: 'Unknown' },
  });
});

test('finds conversations by title and by what was said of them', async () => {
  const summary = (id: string, content: string) => ({
    id,
    type: 'conversation_summary',
    content,
    tags: [`conversation:${id}`],
  });
  const get = await openMemories(
    summary('harbour-walk', 'Seals on the pier'),
    summary('dinner', 'After the HARBOUR walk'),
    summary('taxes', 'Forms'),
  );
  const walk = { title: 'harbour walk', recap: 'Seals on the pier' };
  expect(await get('/conversation-search?q=Harbour')).toEqual([
    walk,
    { title: 'dinner', recap: 'After the HARBOUR walk' },
  ]);
  expect(await get('/conversation-search?q=harbour&max=1')).toEqual([walk]);
});
