import { mkdir, readdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestServer } from '../../server/test-server.js';

const api = await startTestServer();
const nodesDir = join(api.profileDir, 'custom-nodes');

async function addNode(id: string, files: Record<string, string>): Promise<void> {
  await mkdir(join(nodesDir, id), { recursive: true });
  for (const [name, content] of Object.entries(files)) await writeFile(join(nodesDir, id, name), content);
}

async function addChats(...names: string[]): Promise<void> {
  for (const nodeName of names) await api.post('/custom-node-builders/create', { nodeName });
}

async function listChats(): Promise<string[]> {
  const { body } = await api.get('/custom-node-builders/list');
  return body.builders.map(({ nodeName }: { nodeName: string }) => nodeName).sort();
}

test('whatever a folder holds, it is listed as a node, and a damaged manifest costs no other', async () => {
  expect((await api.get('/custom-nodes/list')).body).toEqual({ success: true, nodes: [] });

  const defaults = { version: '1.0.0', description: '', type: 'output', toolMapping: {} };
  await addNode('bare', {});
  await addNode('broken', { 'node.json': '{' });
  await addNode('list-of', { 'node.json': '[1]' });
  const manifest = { name: 'Tides', type: 'both', toolMapping: { 'tide-table': true }, execution: null };
  await addNode('tides', { 'node.json': JSON.stringify(manifest), 'NodeComponent.tsx': 'export default 1' });
  expect((await api.get('/custom-nodes/list')).body.nodes).toEqual([
    ...['bare', 'broken', 'list-of'].map((id) => ({ ...defaults, id, name: id, path: join(nodesDir, id) })),
    {
      ...{ id: 'tides', name: 'Tides', version: '1.0.0', description: '', type: 'both' },
      ...{ toolMapping: { 'tide-table': true }, path: join(nodesDir, 'tides') },
    },
  ]);

  expect((await api.get('/custom-nodes/tides')).body).toEqual({
    success: true,
    node: { ...manifest, id: 'tides', component: 'export default 1' },
  });
  expect(await api.get('/custom-nodes/broken')).toMatchObject({ status: 500, body: { success: false } });
});

test('an id that leads out of the folder names no node', async () => {
  const missing = 'Custom node not found';
  for (const id of ['gone', '..%2Fcustom-nodes', '%2e%2e%2fmemories']) {
    expect(await api.get(`/custom-nodes/${id}`)).toEqual({
      status: 200,
      body: { success: false, notFound: true, error: missing },
    });
    expect(await api.delete(`/custom-nodes/${id}`)).toEqual({
      status: 404,
      body: { success: false, error: missing },
    });
  }
  expect(await readdir(api.profileDir)).toContain('custom-nodes');
});

test('a node takes its own builder chats along and no others, in any language', async () => {
  await addChats('Weather Card', 'WEATHER-CARD', 'Weather Cards', '天气', '地图');
  await addNode('weather-card', { 'node.json': '{"name":"Weather Card"}' });
  await api.delete('/custom-nodes/weather-card');
  expect(await listChats()).toEqual(['Weather Cards', '地图', '天气']);

  await addNode('weather', { 'node.json': '{"name":"天气"}' });
  await api.delete('/custom-nodes/weather?deleteBuilderChats=false');
  expect(await listChats()).toHaveLength(3);
  await addNode('weather', { 'node.json': '{"name":"天气"}' });
  await api.delete('/custom-nodes/weather');
  expect(await listChats()).toEqual(['Weather Cards', '地图']);
});

test.each([
  [{}, 400, { error: 'toolName is required' }],
  [{ toolName: 'fs-list', toolArgs: 'all' }, 400, { error: 'toolArgs must be an object' }],
  [{ toolName: 'nothing', toolArgs: [] }, 200, { result: { error: 'Unknown tool: nothing' } }],
  [{ toolName: 'run_command', toolArgs: {} }, 200, { result: { code: 'V1_EXECUTION_DISABLED' } }],
])('running %j by hand is answered %i', async (request, status, body) => {
  expect(await api.post('/tools/execute', request)).toMatchObject({ status, body });
});

test('a node cannot approve in the place of the user what a model has proposed', async () => {
  const { added } = (await api.post('/keystone2/propose', { content: 'Lives in Bath' })).body;
  const toolArgs = { id: added.id };
  const { body } = await api.post('/tools/execute', { toolName: 'keystone-approve', toolArgs });
  expect(body.result).toEqual({ error: expect.stringContaining('only the user can allow this') });
  expect((await api.get('/keystone2/list')).body.approved).toEqual([]);
});
