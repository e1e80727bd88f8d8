import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';
import { startFakeProvider } from '#desktop/testing/fake-provider.js';

const FOR_EVER_MS = 1e9;

const provider = await startFakeProvider();
afterAll(provider.stop);
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
const server = await startTestServer({ settings: { anthropicApiKey: 'a' } });
const folder = join(server.profileDir, 'memories', 'global');
await mkdir(folder, { recursive: true });
const archived = (id: string, content: string, reason: string, type = 'memo') =>
  `${JSON.stringify({
    id,
    type,
    content,
    timestamp: '2026-01-05T12:00:00Z',
    tags: ['dream:archived', `dream:reason:${reason}`],
  })}\n`;
const long = `A long walk ${'past the cranes '.repeat(30)}ends at the lighthouse`;
const scored = Array.from({ length: 201 }, (_, index) => `scored-${index}`);
await writeFile(
  join(folder, '2026-01.jsonl'),
  [
    archived('short', 'ok then', 'too_short'),
    archived('word', 'harbour', 'single_word'),
    archived('twice', 'About the pier', 'duplicate'),
    archived('long', long, 'duplicate'),
    archived('turn', 'User: Where do gulls sleep?\n\nAssistant: On the pier.', 'llm_scored', 'conversation'),
    archived('edge', '{"fromId":"short","toId":"word"}', 'orphan_edge', 'related_edge'),
    ...scored.map((id) => archived(id, `A key decision, ${id}`, 'llm_scored')),
  ].join(''),
);

const page = await openInterface({ shell: server.host.shell, url: server.url });
await page.getByRole('button', { name: 'Tasks', exact: true }).click();
await page.getByRole('menuitem', { name: 'Background' }).click();
await page.getByRole('button', { name: 'Open archive' }).click();
const list = page.getByRole('list', { name: 'Archived memories' });
const search = page.getByRole('searchbox', { name: 'Search the archive' });
const countArchived = async () => (await server.get('/archived-memories')).body.total;

test('an archived memory is found, restored or deleted for good', async () => {
  await search.fill('gulls');
  await search.press('Enter');
  await list.getByRole('button', { name: 'Restore Where do gulls sleep?', exact: true }).waitFor();
  await list.getByText('On the pier.').waitFor();

  await search.fill('harbour');
  await search.press('Enter');
  await list.getByText('Single Word').waitFor();
  await list.getByRole('button', { name: 'Restore harbour' }).click();
  await page.getByText('Restored 1 memory').waitFor();
  await page.getByText('Nothing in the archive matches').waitFor();
  await page.getByRole('button', { name: 'Undo' }).click();
  await list.getByText('Single Word').waitFor();
  await list.getByRole('button', { name: 'Restore harbour' }).click();
  await page.getByText('Nothing in the archive matches').waitFor();

  await search.fill('ok then');
  await search.press('Enter');
  await list.getByLabel('Select ok then').click();
  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await page.getByText('Permanently deleted 1 memory').waitFor();
  await expect.poll(() => countArchived()).toBe(204);
});

test('a long memory is read whole, and all that a filter finds is chosen at once', async () => {
  await search.fill('long walk');
  await search.press('Enter');
  await list.getByRole('button', { name: /^A long walk/, expanded: false }).click();
  await list.getByText('ends at the lighthouse').waitFor();

  await search.fill('A key decision');
  await search.press('Enter');
  await page.getByText('201 memories', { exact: true }).waitFor();
  await page.getByLabel('Select all').click();
  await page.getByText('50 selected').waitFor();
  await page.getByRole('button', { name: 'Select all 201 memories' }).click();
  await page.getByText('201 selected').waitFor();
  await page.getByRole('button', { name: 'Next page' }).click();
  await list.getByRole('checkbox', { checked: true }).nth(49).click();
  await page.getByText('200 selected').waitFor();
  await page.getByRole('button', { name: 'Reset filters' }).click();
  await page.getByLabel('Select all').waitFor();
});

test('what a model would keep comes back, however much it is', async () => {
  const candidates = scored.map((id, index) => ({
    id,
    type: 'memo',
    timestamp: null,
    contentSnippet: `A key decision, ${id}`,
    contentLength: 20,
    reviewScore: index === 0 ? 4 : 5,
    oldReason: 'llm_scored',
  }));
  await page.route('**/api/jobs/dream/review-archived', (route) =>
    route.fulfill({ json: { totalSampled: 201, reviewed: 201, candidates, restored: 0 } }),
  );
  await page.getByRole('button', { name: 'Look again' }).click();
  const found = page.getByRole('list', { name: 'Memories that may be worth keeping' });
  await found.getByText('Worth keeping', { exact: true }).waitFor();
  // The surest are chosen already.
  await page.getByText('200 selected').waitFor();
  await found.getByLabel('Select A key decision, scored-0').click();
  await page.getByRole('button', { name: 'Restore selected' }).click();
  await page.getByText('Restored 201 from scan results').waitFor();
  await found.waitFor({ state: 'detached' });
  await expect.poll(() => countArchived()).toBe(3);
  await page.getByRole('button', { name: 'Undo' }).last().click();
  await found.getByText('Surely worth keeping').first().waitFor();
  await expect.poll(() => countArchived()).toBe(204);
});

test('a scan that is stopped ends without a complaint', async () => {
  await page.unrouteAll();
  provider.reply('', { delayMs: FOR_EVER_MS });
  await page.getByRole('button', { name: 'What it looks at' }).click();
  await page.getByRole('combobox', { name: 'Which ones' }).click();
  await page.getByRole('option', { name: 'Duplicate' }).click();
  const look = page.getByRole('button', { name: 'Look again' });
  await look.click();
  await page.getByRole('button', { name: 'Stop A model is reading' }).click();
  await expect.poll(() => look.isEnabled()).toBe(true);
  await expect.poll(() => page.getByText(/^Scan (failed|error)/).count()).toBe(0);
});
