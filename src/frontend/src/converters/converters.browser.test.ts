import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestServer } from '../../../../desktop/server/test-server.js';
import { openInterface } from '../../../../desktop/testing/browser.js';

const server = await startTestServer();
const folder = join(server.profileDir, 'memories', 'Grok', 'imported');
await mkdir(folder, { recursive: true });
for (const title of ['Lakes', 'Knots', 'Tides']) {
  const tags = ['speaker:user', 'source:grok', `conversation:${title}`, `title:${title}`];
  const memory = { id: title, type: 'grok_conversation', content: `About ${title}`, tags };
  await writeFile(
    join(folder, `${title}.jsonl`),
    `${JSON.stringify({ ...memory, timestamp: '2026-10-02T08:00:00Z' })}\n`,
  );
}

test('many conversations become projects at once, and those that fail are named', async () => {
  const page = await openInterface({ shell: server.host.shell, url: server.url });
  await page.route('**/api/convert-file', (route) =>
    route.request().postDataJSON().filename === 'Tides.jsonl'
      ? route.fulfill({ status: 500, json: { error: 'The disk is full' } })
      : route.continue(),
  );
  await page.getByRole('button', { name: 'Library', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Converters' }).click();
  await page.getByLabel('Select all').check();
  await page.getByRole('button', { name: 'Make 3 projects' }).click();
  await page.getByText('Tides: The disk is full').waitFor();
  const rows = page.getByRole('row');
  await expect.poll(() => rows.filter({ hasText: 'Project' }).count()).toBe(2);

  await rows.filter({ hasText: 'Lakes' }).click();
  await page.getByText('About Lakes').waitFor();
  await page.getByRole('button', { name: 'Open its project' }).click();
  await page.locator('.react-flow').getByText('About Lakes').waitFor();
  expect((await server.get('/projects/list')).body).toHaveLength(2);
});
