/*
 * Runs the conversation cache against a small store and records which groups of records it hands
 * to `read`. The first listing fills the cache. Each later one follows changes to the store or to
 * the map of sources, and shows that only what they touched is read again, while the results stay
 * complete.
 */
import { expect, test } from 'vitest';
import { createTestStore, toLines } from '#store/test-store.js';
import { createConversationCache } from './conversation-cache.js';

const stores = createTestStore();

test('after a change, only the conversations that it has touched are read again', async () => {
  const say = (id: string, conversation: string) => {
    return { id, type: 'chat', content: id, tags: ['source:chatgpt', `conversation:${conversation}`] };
  };
  const { memory } = await stores.open({
    'ChatGPT/imported/sea.jsonl': toLines(say('tide', 'sea'), say('boat', 'sea')),
    'ChatGPT/imported/hill.jsonl': toLines(say('path', 'hill')),
    'global/2026-01.jsonl': toLines({ id: 'note', type: 'memo', content: 'note' }),
  });
  const readConversations = createConversationCache<string>();
  const canvases = new Map([['hill', {}]]);
  let read: string[] = [];
  const list = async () => {
    // Emptied for each listing, so that afterwards `read` holds only the groups that this one
    // could not take from the cache.
    read = [];
    const all = await readConversations(await memory.getMemories(), {
      read(records) {
        const ids = records.map(({ id }) => id).join(' ');
        read.push(ids);
        return ids;
      },
      findSource: (conversation) => canvases.get(conversation),
    });
    return all.toSorted();
  };

  expect(await list()).toEqual(['note', 'path', 'tide boat']);
  await memory.addTag('boat', 'liked');
  expect(await list()).toEqual(['note', 'path', 'tide boat']);
  expect(read).toEqual(['tide boat']);
  // Sources are compared by identity, so an equal but new object is enough to have "hill" read
  // again. The forgotten note was alone in the group without a conversation: that group drops out
  // with no read at all.
  canvases.set('hill', {});
  await memory.forgetEntries(['note']);
  expect(await list()).toEqual(['path', 'tide boat']);
  expect(read).toEqual(['path']);
});
