import { join } from 'node:path';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import { afterAll, expect, test } from 'vitest';
import { startTestServer } from '../server/test-server.js';
import { openInterface } from '../testing/browser.js';

const { host, url, post } = await startTestServer();
const { id: projectId } = (await post('/projects/create', { projectName: 'Alpine trip' })).body;
const page = await openInterface({ shell: host.shell, url });

const assistant = new Client({ name: 'assistant', version: '1.0.0' });
await assistant.connect(
  new StdioClientTransport({
    command: process.execPath,
    args: [join(import.meta.dirname, 'index.js')],
    env: { KESTRELBAY_DATA_ROOT: host.dataRoot },
  }),
);
afterAll(() => assistant.close());

async function call(name: string, args: Record<string, unknown> = {}) {
  const { content, isError } = await assistant.callTool({ name: `kestrelbay_${name}`, arguments: args });
  const [{ text }] = content as [{ text: string }];
  return isError ? text : JSON.parse(text);
}

test("an assistant opens the user's canvas and works on it before their eyes", async () => {
  await expect.poll(async () => (await call('current_view')).viewSubscribers).toBe(1);
  expect(await call('get_graph_state')).toContain('Use kestrelbay_switch_view to navigate to flows');
  expect(await call('select_project', { projectId: 'Tennis' })).toContain(`Alpine trip (${projectId})`);
  expect(await call('select_project', { projectId: 'alpine trip' })).toMatchObject({ projectId });
  expect(await call('switch_view', { view: 'flows' })).toMatchObject({ success: true, isCanvasOpen: true });
  expect(await call('current_view')).toMatchObject({ currentView: 'flows', commandChannelActive: true });

  const { nodeId } = await call('add_node', { type: 'memo' });
  await page.locator(`.react-flow__node[data-id="${nodeId}"]`).waitFor();
  const { nodes } = await call('get_graph_state');
  expect(nodes).toContainEqual(expect.objectContaining({ id: nodeId, type: 'memo' }));
  expect(await call('remove_node', { nodeId: 'gone' })).toBe('Node "gone" not found');

  const { id: otherId } = (await post('/projects/create', { projectName: 'Tax' })).body;
  const message = page.getByRole('textbox', { name: /message/i }).first();
  await message.click();
  await page.keyboard.type('My knee hurts, ');
  const opening = call('select_project', { projectId: otherId });
  await page.keyboard.type('so no steep ways', { delay: 40 });
  expect(await message.inputValue()).toBe('My knee hurts, so no steep ways');
  expect(await opening).toMatchObject({ isCanvasOpen: true });

  const refusal = 'There is no screen "no-such-screen"';
  expect(await call('switch_view', { view: 'no-such-screen' })).toContain(refusal);
  expect((await call('current_view')).currentView).toBe('flows');
  await call('switch_view', { view: 'settings' });
  await expect.poll(() => call('current_view')).toMatchObject({ connectedClients: 0, viewSubscribers: 1 });
  await call('switch_view', { view: 'home' });
  expect((await call('current_view')).currentView).toBe('home');

  await page.close();
  await expect.poll(async () => (await call('current_view')).viewSubscribers).toBe(0);
  expect(await call('switch_view', { view: 'home' })).toBe('Kestrelbay has no open window');
});
