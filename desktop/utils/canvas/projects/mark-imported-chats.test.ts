/*
 * Checks against a test store which imported chats programs outside still get once a project that
 * shows them is private. Each test writes the project index itself and calls `markImportedChats`
 * with the same project, because the mark on a record names the project while the index says
 * whether that project is private. What is then visible is read with `runAs('outside', ...)`.
 */
import { expect, test } from 'vitest';
import { runAs } from '#store/privacy/audience.js';
import { createTestStore } from '#store/test-store.js';
import { markImportedChats } from './mark-imported-chats.js';

const stores = createTestStore();

test('it stays so where the user has removed all of it from the canvas', async () => {
  const { memory, write } = await stores.open();
  const line = (id: string, chat: string) =>
    JSON.stringify({
      id,
      type: 'imported_chatgpt_memory',
      timestamp: '2026-01-01T00:00:00.000Z',
      content: `On ${chat}`,
      tags: ['source:chatgpt', `conversation:${chat}`],
    });
  await write('ChatGPT/chats/knee.jsonl', `${line('a', 'knee')}\n`);
  await write('ChatGPT/chats/trip.jsonl', `${line('b', 'trip')}\n`);
  // Without a graph id or a conversation id, the messages can be found only through `source` and
  // `originalFile`, here in the subfolder `chats`.
  const project = { id: 'p1', name: 'Knee', source: 'ChatGPT', originalFile: 'knee.jsonl', isPrivate: true };
  await write('../projects_index.json', JSON.stringify({ projects: [project] }));
  await markImportedChats(project, memory);
  expect(await runAs('outside', () => memory.getMemories())).toMatchObject([{ id: 'b' }]);
});

test('an imported chat is as private as the project that shows it, with what a later import adds', async () => {
  const { memory, write } = await stores.open();
  const say = (content: string, chat: string) =>
    memory.addMemory({
      type: 'imported_chatgpt_memory',
      content,
      tags: ['source:chatgpt', 'speaker:user', `conversation:${chat}`],
    });
  const { id } = await say('My knee hurts', 'doctor');
  await say('Pack a rope', 'trip');
  const project = { id: 'p1', name: 'Knee', primaryGraphId: 'knee', originalFile: 'knee.jsonl' };
  // The canvas shows only the first message. As the project has no `source`, no file is read, and
  // this node alone leads to the conversation.
  await memory.saveGraphDefinition('knee', { nodes: [{ id, type: 'gptInput', data: {} }], edges: [] });
  const setPrivate = async (isPrivate: boolean) => {
    await write('../projects_index.json', JSON.stringify({ projects: [{ ...project, isPrivate }] }));
    // For a project that is not private this returns at once and takes no mark away, so the later
    // change comes from the index alone.
    await markImportedChats({ ...project, isPrivate }, memory);
  };
  const listTold = async () => {
    const told = await runAs('outside', () => memory.getMemories());
    // The store also notes, at some time, which of them are alike.
    return told.flatMap(({ type, content }) => (type === 'imported_chatgpt_memory' ? content : [])).sort();
  };

  await setPrivate(true);
  // Added after the marking and never marked itself; it is hidden through its conversation.
  await say('It still hurts', 'doctor');
  expect(await listTold()).toEqual(['Pack a rope']);
  await setPrivate(false);
  expect(await listTold()).toEqual(['It still hurts', 'My knee hurts', 'Pack a rope']);
  // The project is gone from the list, but its id among the deleted private ones keeps the chat
  // hidden.
  await write('../projects_index.json', JSON.stringify({ projects: [], deletedPrivateIds: ['p1'] }));
  expect(await listTold()).toEqual(['Pack a rope']);
});
