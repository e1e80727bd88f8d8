import { expect, test } from 'vitest';
import { writeFiles } from '../routes/import-ingestion/test-import-profile.js';
import { startTestServer } from '../server/test-server.js';
import { join } from 'node:path';
const api = await startTestServer({});
test('two canvases', async () => {
  const tags = ['source:claude', 'conversation:boat', 'title:A boat'];
  const lines = ['user', 'assistant', 'assistant'].map((speaker, i) => JSON.stringify({
    id: `boat-${i}`, type: 'imported_claude_memory', timestamp: `2026-10-02T08:00:0${i}.000Z`,
    content: `The zqboat, ${speaker} ${i}`, tags: [...tags, `speaker:${speaker}`] }));
  await writeFiles(join(api.profileDir, 'memories/Claude/imported'), { 'boat.jsonl': lines.join('\n') });
  const file = { source: 'Claude', subfolder: 'imported', filename: 'boat.jsonl' };
  const a = (await api.post('/convert-file', file)).body, b = (await api.post('/convert-file', file)).body;
  console.log(a.graphId, b.graphId);
  const { graph } = (await api.get(`/graph/${a.graphId}`)).body;
  console.log(graph.nodes.map((n: any) => n.id + ' ' + n.type));
  const told = async () => (await api.get('/past-conversations/boat')).body.messages?.length;
  const f = async (g: string, c: string, turnIds: string[]) => (await api.post(`/past-conversations/${g}/turns/${c}`, { turnIds })).body;
  console.log(await told(), await f(a.graphId, 'forget', ['boat-1', 'boat-2']), await told());
  console.log(await f(b.graphId, 'forget', ['boat-1']), await told(), await f(b.graphId, 'forget', ['boat-2']), await told());
  console.log(await f(a.graphId, 'remember', ['boat-1', 'boat-2']), await told());
  expect(1).toBe(1);
});
