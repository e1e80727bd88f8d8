import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { startTestServer } from '../../../../desktop/server/test-server.js';
import { openInterface } from '../../../../desktop/testing/browser.js';
import { startFakeProvider } from '../../../../desktop/testing/fake-provider.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
vi.stubEnv('ANTHROPIC_BASE_URL', provider.baseUrls.anthropic);
const server = await startTestServer({
  settings: { anthropicApiKey: 'sk-test', processingModel: 'claude-haiku-4-5' },
});
await server.post('/interests', { title: 'Tides' });

const page = await openInterface({ shell: server.host.shell, url: server.url });
await page.getByRole('button', { name: 'Feeds', exact: true }).click();
await page.getByRole('menuitem', { name: 'Interests' }).click();
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const list = page.getByRole('list', { name: 'Interests' });

test('a second interest of the same name is refused, and what was typed stays', async () => {
  await press('Add');
  const title = page.getByRole('textbox', { name: 'Title' });
  await title.fill('tides.');
  await title.press('Control+Enter');
  await page.getByText('An interest with that title already exists.').waitFor();
  expect(await title.inputValue()).toBe('tides.');
  await title.fill('Old maps');
  await press('Add interest');
  await list.getByText('Old maps').waitFor();
  await title.waitFor({ state: 'detached' });
});

test('an archived interest is out of sight, and deleted only from there', async () => {
  const maps = list.getByRole('listitem').filter({ hasText: 'Old maps' });
  await maps.getByRole('button', { name: 'Archive' }).click();
  await page.getByText('1 active · 1 archived').waitFor();
  expect(await maps.count()).toBe(0);
  await page.getByLabel('Show archived').check();
  await maps.getByRole('button', { name: 'Delete permanently' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await page.getByText('1 active', { exact: true }).waitFor();
});

test('the user adopts some of what a model proposes', async () => {
  await press('Discover from profile');
  await page.getByText('Synthesis note: No keystones in interest-bearing categories yet').waitFor();

  const keystones = join(server.profileDir, 'memories', 'Keystone');
  await mkdir(keystones, { recursive: true });
  const approved = [{ id: 'k1', content: 'Builds boats', category: 'identity' }];
  await writeFile(join(keystones, 'keystone_index.json'), JSON.stringify({ pending: [], approved }));
  const found = ['Boats', 'Wood'].map((title) => ({ title, description: '' }));
  provider.reply(JSON.stringify({ interests: found }));
  await press('Discover from profile');
  const candidate = (title: string) => page.getByRole('listitem').filter({ hasText: title });
  await candidate('Wood').getByRole('button', { name: 'Dismiss' }).click();
  await candidate('Boats').getByRole('button', { name: 'Adopt' }).click();
  await list.getByText('Boats').waitFor();
  // With all of them decided on, nothing is left to say.
  await page.getByText('Candidates from your profile + keystones').waitFor({ state: 'detached' });
  expect((await server.get('/interests')).body.items[0]).toMatchObject({ title: 'Boats', source: 'mined' });
});
