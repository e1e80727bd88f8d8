import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Route } from 'playwright-core';
import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openCanvas } from '#desktop/testing/open-canvas.js';

const server = await startTestServer();
const passOn = async (route: Route) => {
  const request = route.request();
  const path = new URL(request.url()).pathname.replace('/api', '');
  const isRead = request.method() === 'GET';
  const { status, body } = await (isRead ? server.get(path) : server.post(path, request.postDataJSON()));
  await route.fulfill({ status, json: body });
};

const textOf = (id: string, content: string, y: number) => ({
  id,
  type: 'textContextBlock',
  position: { x: 0, y },
  data: { content, isEditing: true },
});

test('what another computer has changed on an open canvas stays, with what is written here', async () => {
  const nodes = [textOf('a', 'Pills at nine.', 0), textOf('b', 'Visits', 400)];
  await server.post('/persist-graph', { graphId: 'care', graph: { nodes, edges: [] } });
  const page = await openCanvas({
    graphId: 'care',
    answers: { '/api/graph/care': passOn, '/api/persist-graph': passOn },
  });
  const box = page.locator('[data-id="a"] textarea');
  await box.click();

  const file = join(server.profileDir, 'memories', 'Kestrelbay', 'source', 'care.json');
  const readFileNow = async () => JSON.parse(await readFile(file, 'utf8'));
  const changed = [textOf('a', 'New: pills at nine.', 0), textOf('c', 'From the laptop', 800)];
  await writeFile(file, JSON.stringify({ ...(await readFileNow()), nodes: changed }));

  await box.press('End');
  await box.pressSequentially(' And tea.');
  await expect
    .poll(async () => (await readFileNow()).nodes.map(({ data }: (typeof nodes)[0]) => data.content))
    .toEqual(['New: pills at nine. And tea.', 'From the laptop']);
  await expect.poll(() => box.inputValue()).toBe('New: pills at nine. And tea.');
  await box.pressSequentially(' And cake.');
  await expect.poll(async () => (await readFileNow()).nodes[0].data.content).toContain('And cake.');
  expect((await readFileNow()).nodes).toHaveLength(2);
});
