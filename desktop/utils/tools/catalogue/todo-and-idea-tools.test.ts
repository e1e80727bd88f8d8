/*
 * Checks the tools for to-dos and ideas as a model uses them, from adding to closing, with the
 * loose arguments models send, such as null, capitals and numbers as text. The middle test is
 * about consent: which changes of words raise a question and what happens after a no.
 */
import { expect, test } from 'vitest';
import { openTools } from './test-tools.js';

test('a model notes what the user wants to do, with what they said, and closes it', async () => {
  const { call } = await openTools();
  // Carries a block about attachments and a time stamp around the user's words. Only the words
  // themselves are expected in extractorMessage.
  const said = '# File Attachments\nboat.txt\n\n[2026-05-01 09:30] Remind me of the dentist';
  const conversation = { currentGraphId: 'g1', userMessage: [{ type: 'text', text: said }] };
  const { id } = await call('add_todo', { text: 'Call the dentist', notes: null }, conversation);
  await call('add_todo', { text: 'Buy rope' }, { ...conversation, author: 'external-ai' });
  // "Open" and "5" have to work like "open" and 5.
  const { todos } = await call('list_todos', { status: 'Open', limit: '5' });
  expect(todos.find((todo: { id: string }) => todo.id === id)).toMatchObject({
    source: 'extracted',
    conversationId: 'g1',
    extractorMessage: 'Remind me of the dentist',
  });
  // An agent's words are none of the user's.
  expect(todos.find(({ text }: { text: string }) => text === 'Buy rope').extractorMessage).toBeNull();

  // The null must leave the text alone; the answer of complete_todo below shows that it is still
  // there.
  expect(await call('update_todo', { id, text: null, notes: 'Dr. Bow' })).toMatchObject({ success: true });
  expect(await call('complete_todo', { id })).toMatchObject({ text: 'Call the dentist', status: 'done' });
  expect(await call('list_todos', { status: 'done' })).toMatchObject({ todos: [{ id, notes: 'Dr. Bow' }] });
  expect(await call('dismiss_todo', { id: 'gone' })).toEqual({ error: 'To-do not found' });
});

test('words that have no earlier versions go with a yes only; adding to them needs none', async () => {
  const { call, userConsent } = await openTools();
  const { id } = await call('add_todo', { text: 'Call the dentist', notes: 'Dr. Bow, after nine' });
  // Set before both updates, so the first can succeed only if no question is put.
  userConsent.outcome = 'declined';
  // Begins with the old notes whole, so nothing of them is lost.
  const notes = 'Dr. Bow, after nine, about the crown';
  expect(await call('update_todo', { id, notes })).toMatchObject({ success: true });
  expect(await call('update_todo', { id, notes: '' })).toEqual({ error: expect.stringContaining('said no') });
  // Exactly one question in the list: the emptying was asked about, the addition was not.
  expect(userConsent.asked).toMatchObject([{ message: `“${notes}”\n\nIt would be deleted.` }]);
  // After the no, the longer notes are still stored.
  expect(await call('list_todos')).toMatchObject({ todos: [{ notes }] });
});

test('a model keeps the ideas of the user', async () => {
  const { call } = await openTools();
  const { id } = await call('add_idea', { summary: 'A boat that sails itself', theme: 'project' });
  await call('add_idea', { summary: 'An app for knots', theme: 'app' });
  // The theme matches despite its capital. count covers the matches, total both ideas.
  expect(await call('list_ideas', { theme: 'Project' })).toMatchObject({
    ideas: [{ id }],
    count: 1,
    total: 2,
  });
  await call('update_idea', { id, summary: 'A boat that steers itself' });
  expect(await call('shelve_idea', { id })).toMatchObject({
    summary: 'A boat that steers itself',
    status: 'shelved',
  });
  // Being shelved does not keep an idea from being marked as built.
  expect(await call('mark_idea_built', { id })).toMatchObject({ status: 'built' });
});
