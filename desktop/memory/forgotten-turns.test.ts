/*
 * Deletes turns on a canvas and takes them back, then checks which memories the store still lists.
 * `open` builds a store from files and joins its helpers with those of the forgotten turns, so
 * that each test works on its own data. Deletions are counted per canvas, so the order of the
 * calls matters in both tests.
 */
import { expect, test } from 'vitest';
import { createTestStore, toLines } from '#store/test-store.js';
import { openForgottenTurns } from './forgotten-turns.js';

const stores = createTestStore();

/**
 * `minute` fills a single digit of the timestamp, so only 0 to 9 give a valid time: 2 becomes
 * 10:02.
 */
const said = (id: string, speaker: string, tags: string[], minute = 0) => ({
  ...{ id, type: 'chat', content: `Of ${id}`, timestamp: `2026-05-01T10:0${minute}:00.000Z` },
  tags: [`speaker:${speaker}`, ...tags],
});
const question = (id: string) => ({ id, type: 'claudeInput', data: { userMessage: id } });
const answer = (id: string) => ({ id, type: 'claudeResponse', data: { content: id } });
const canvasOf = (...nodes: object[]) => JSON.stringify({ nodes, edges: [] });

async function open(files: Record<string, string>) {
  const { memory, ...store } = await stores.open(files);
  const turns = openForgottenTurns(memory);
  // Asked without `withDeleted`, so what went to the archive is absent, and an empty string means
  // that nothing is remembered.
  const listTold = async () => (await memory.getMemories()).map(({ id }) => id).join(' ');
  return { ...store, ...turns, listTold };
}

test('what was deleted in two steps comes back with the last of them, in whatever order they are taken back', async () => {
  const tags = ['source:kestrelbay', 'conversation:sea', 'turn:t'];
  const talk = toLines(said('q', 'user', tags), said('a', 'assistant', tags));
  const { forget, remember, listTold } = await open({ 'Kestrelbay/conversations/sea.jsonl': talk });
  await forget('sea', ['t']);
  // Archives nothing more, but notes "sea" a second time for the turn. The first `remember`
  // strikes out one of the two, so the turn still counts as deleted until the second.
  await forget('sea', ['t']);
  await remember('sea', ['t']);
  expect(await listTold()).toBe('');
  await remember('sea', ['t']);
  expect(await listTold()).toBe('q a');
});

test('what was imported is remembered for as long as a part of its answer stands on any canvas', async () => {
  const tags = ['source:claude', 'conversation:c'];
  const parts = [question('q'), answer('a'), answer('b')];
  const { forget, remember, listTold } = await open({
    'Claude/imported/c.jsonl': toLines(
      said('q', 'user', tags),
      said('a', 'assistant', tags, 1),
      said('b', 'assistant', tags, 2),
    ),
    'Kestrelbay/source/sea.json': canvasOf(...parts),
    'Kestrelbay/source/hill.json': canvasOf(...parts),
  });
  await forget('sea', ['a']);
  expect(await listTold()).toBe('q a b');
  // True because "hill" still shows the exchange, although both parts of the answer are now gone
  // from "sea".
  expect(await forget('sea', ['b'])).toBe(true);
  expect(await listTold()).toBe('q a b');
  expect(await forget('hill', ['a', 'b'])).toBe(false);
  expect(await listTold()).toBe('');
  // One part taken back on one canvas brings back the whole exchange, though "a" is still deleted
  // on both canvases and "b" on "hill".
  await remember('sea', ['b']);
  expect(await listTold()).toBe('q a b');
});
