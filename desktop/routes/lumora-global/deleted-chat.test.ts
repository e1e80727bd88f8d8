import { expect, test } from 'vitest';
import { startTestServer } from '../../server/test-server.js';

test('what came of a deleted chat stays, without the words that were said there', async () => {
  const { get, post, request } = await startTestServer();
  const { id } = (await post('/lumora-global/conversations', {})).body.conversation;
  const said = 'I fear the dentist, tell nobody';
  await post('/todos', { text: 'Call the dentist', conversationId: id, extractorMessage: said });
  await post('/todos', { text: 'Buy rope', conversationId: 'other', extractorMessage: 'Rope!' });
  await post('/ideas', { summary: 'A kind dentist', sourceConversationId: id, originalContext: said });
  expect((await request(`/lumora-global/conversations/${id}`, { method: 'DELETE' })).status).toBe(200);
  const { todos } = (await get('/todos')).body;
  expect(todos).toHaveLength(2);
  expect(todos).toContainEqual(expect.objectContaining({ text: 'Call the dentist', extractorMessage: null }));
  expect(todos).toContainEqual(expect.objectContaining({ text: 'Buy rope', extractorMessage: 'Rope!' }));
  expect((await get('/ideas')).body.ideas).toMatchObject([
    { summary: 'A kind dentist', originalContext: null },
  ]);
});
