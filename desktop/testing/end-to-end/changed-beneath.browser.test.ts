import { readFile, rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { startTestServer } from '../../server/test-server.js';
import { openInterface } from '../browser.js';

const server = await startTestServer();
const { primaryGraphId } = (await server.post('/projects/create', { projectName: 'Care' })).body;
const memo = { id: 'memo', type: 'memo', position: { x: 0, y: 0 }, data: { content: 'Pills at nine' } };
await server.post('/persist-graph', { graphId: primaryGraphId, graph: { nodes: [memo], edges: [] } });
await server.post('/todos', { text: 'Pills at nine' });

/** As a sync service does with what another computer has saved. */
async function replaceFile(path: string): Promise<void> {
  const file = join(server.profileDir, path);
  const text = (await readFile(file, 'utf8')).replace('Pills at nine', 'Pills at ten');
  await writeFile(`${file}.part`, text);
  await rename(`${file}.part`, file);
}

function comeBackAfter(page: Page, absenceMs: number): Promise<void> {
  return page.evaluate((absenceMs) => {
    window.dispatchEvent(new Event('blur'));
    const { now } = Date;
    Date.now = () => now() + absenceMs;
    window.dispatchEvent(new Event('focus'));
    Date.now = now;
  }, absenceMs);
}

test.each([
  ['todos', 'todos.json'],
  ['flows', `memories/Kestrelbay/source/${primaryGraphId}.json`],
])('who comes back to %s sees what another computer has changed', async (view, path) => {
  const page = await openInterface({ shell: server.host.shell, url: server.url });
  const openView = async () => (await server.post('/command-channel/switch-view', { view })).body;
  await expect.poll(openView).toMatchObject({ clientsNotified: 1 });
  await page.getByText('Pills at nine').first().waitFor();
  await replaceFile(path);
  await comeBackAfter(page, 60_000);
  await page.getByText('Pills at ten').first().waitFor();
  expect(await page.getByText('Pills at nine').count()).toBe(0);
});
