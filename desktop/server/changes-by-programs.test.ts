import { expect, test } from 'vitest';
import { startTestServer } from './test-server.js';

test('a program outside adds things, and leaves it to the user to approve, edit and delete them', async () => {
  const api = await startTestServer();
  const ask = async (method: string, path: string, content: object = {}) => {
    const headers = { 'content-type': 'application/json', 'x-kestrelbay-actor': 'llm-agent' };
    const response = await api.request(path, { method, headers, body: JSON.stringify(content) });
    return { status: response.status, body: await response.json() };
  };
  const proposed = await ask('POST', '/keystone2/propose', { content: 'Loves tea', category: 'rule' });
  const { id } = proposed.body.added;
  const { todo } = (await ask('POST', '/todos', { text: 'Buy tea' })).body;
  const changes: [string, string, object?][] = [
    ['POST', '/keystone2/approve', { id }],
    ['DELETE', `/todos/${todo.id}`],
    ['POST', '/profile', { name: 'Eve' }],
    ['POST', '/health/save-key', { provider: 'openai', key: 'sk' }],
    ['POST', '/archived-memories/purge'],
  ];
  for (const change of changes) expect(await ask(...change)).toMatchObject({ status: 403 });
  expect((await api.get('/keystone2/list')).body).toMatchObject({ approved: [], pending: [{ id }] });
  expect((await api.get('/todos')).body.todos).toMatchObject([{ id: todo.id }]);
  expect(await api.post('/keystone2/approve', { id })).toMatchObject({ status: 200 });
});
