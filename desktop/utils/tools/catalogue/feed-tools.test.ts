import { expect, test } from 'vitest';
import { openTools } from './test-tools.js';

test('a model reads the interests of the user, their news and the help', async () => {
  const interest = (id: string, archived: boolean) => ({ id, title: id, archived });
  const { call } = await openTools({
    'interests.json': JSON.stringify({ items: [interest('boats', false), interest('kites', true)] }),
    'news/2026-05-01.json': JSON.stringify({ stories: [{ title: 'Race' }] }),
    'help.json': JSON.stringify({ entries: [{ id: 'canvas', title: 'The canvas', category: 'concept' }] }),
  });
  expect(await call('list_interests')).toMatchObject({ count: 1, items: [{ id: 'boats' }] });
  expect(await call('list_interests', { includeArchived: true })).toMatchObject({ count: 2 });
  expect(await call('list_news_digests')).toMatchObject({ digests: [{ date: '2026-05-01', storyCount: 1 }] });
  expect(await call('read_news_digest', { date: '2026-05-01' })).toMatchObject({
    digest: { stories: [{ title: 'Race' }] },
  });
  expect(await call('read_news_digest', { date: '../../profile/interests' })).toMatchObject({
    error: expect.any(String),
  });
  expect(await call('help-search', { query: ' canvas ' })).toMatchObject({ results: [{ id: 'canvas' }] });
  expect(await call('kestrelbay_help_search', { query: ' ' })).toEqual({ error: 'query is required' });
});
