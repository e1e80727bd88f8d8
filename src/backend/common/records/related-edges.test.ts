/*
 * Checks which memories get linked to a newly added one, and in what order. The tests seed a
 * store, add one memory and read the links back through `getRelationshipsMap`. Linking runs in the
 * background after a delay, so a test has to poll for the links or close the store first.
 */
import { expect, test } from 'vitest';
import { createTestStore, toLines } from '../test-store.js';

const { open } = createTestStore();
/**
 * Relative to the real clock, since the 30-day limit for links is too.
 */
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString();

test('a new memory is linked with recent ones of its type and project, and the links go when they are deleted', async () => {
  const like = { type: 'chat', content: 'tea', tags: ['project:p'], timestamp: daysAgo(10) };
  // Each record differs from `like` in one respect. A missing time still counts as recent, an
  // unreadable one does not.
  const { memory } = await open({
    'a.jsonl': toLines(
      { ...like, id: 'like' },
      { ...like, id: 'other type', type: 'memo' },
      { ...like, id: 'other project', tags: [] },
      { ...like, id: 'old', timestamp: daysAgo(31) },
      { ...like, id: 'no time', timestamp: undefined },
      { ...like, id: 'unreadable time', timestamp: 'May' },
    ),
  });
  const added = await memory.addMemory({ type: 'chat', content: 'tea', projectId: 'p' });
  const linkedWith = async (id: string) => (await memory.getRelationshipsMap()).get(id);
  await expect.poll(() => linkedWith(added.id)).toEqual(['like', 'no time']);
  // One edge record shows up from both of its ends.
  expect(await linkedWith('like')).toEqual([added.id]);

  const edges = await memory.search('', { type: 'related_edge' });
  expect(edges[0]).toMatchObject({
    content: JSON.stringify({ fromId: added.id, toId: 'like', reason: 'lexical_recent' }),
    tags: ['related', 'type:chat', 'project:p'],
  });
  // Deletes just the edge records; the memories they joined stay.
  await memory.deleteEntriesBatch(edges.map(({ id }) => id));
  expect(await linkedWith(added.id)).toBeUndefined();
});

test('of many recent memories the five most alike and most recent are linked', async () => {
  const recent = Array.from({ length: 30 }, (_, day) => ({
    id: `${day}`,
    type: 'chat',
    content: day === 20 ? 'green tea' : 'coffee',
    timestamp: daysAgo(day),
  }));
  const { memory } = await open({ 'a.jsonl': toLines(...recent) });
  const { id } = await memory.addMemory({ type: 'chat', content: 'tea' });
  // A store that is closed at once loses no link.
  await memory.close();
  // Day 20 shares a word with `tea` and comes first; the `coffee` records differ only in recency,
  // so the newest four fill the five places.
  expect((await memory.getRelationshipsMap()).get(id)).toEqual(['20', '0', '1', '2', '3']);
});
