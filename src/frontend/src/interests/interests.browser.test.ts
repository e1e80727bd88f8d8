/*
 * Drives the interests screen in a real browser against a test server, with a fake provider
 * answering for the model. Server, page and profile folder are shared by the whole file, and the
 * tests build on each other: the interests one leaves behind are counted or used by the next, so
 * they must run in order. Some data is written straight into the profile folder, to stand for news
 * and memories that came about elsewhere.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';
import { startFakeProvider } from '#desktop/testing/fake-provider.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
// Set before the server is started, so that its calls to the model can find the fake provider.
vi.stubEnv('ANTHROPIC_BASE_URL', provider.baseUrls.anthropic);
const server = await startTestServer({
  settings: { anthropicApiKey: 'sk-test', processingModel: 'claude-haiku-4-5' },
});
await server.post('/interests', { title: 'Tides' });

const page = await openInterface({ shell: server.host.shell, url: server.url });
const openInterests = async () => {
  await page.getByRole('button', { name: 'Feeds', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Interests' }).click();
};
await openInterests();
/**
 * Exact, because names match by substring otherwise and "Add" would also find "Add interest".
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * A locator is resolved on each use, so this one stays good after a reload or a change of screen.
 */
const list = page.getByRole('list', { name: 'Interests' });

test('a second interest of the same name is refused, and what was typed stays', async () => {
  await press('Add');
  const title = page.getByRole('textbox', { name: 'Title' });
  // Differs from the stored "Tides" in case and by a full stop, and is still expected to count as
  // the same title.
  await title.fill('tides.');
  // Enter alone would only move on to the description.
  await title.press('Control+Enter');
  await page.getByText('An interest with that title already exists.').waitFor();
  await expect.poll(() => title.inputValue()).toBe('tides.');
  // Leaving with unsaved text asks first. "Keep it" stays in the form, so the same field can be
  // filled again.
  await title.press('Escape');
  await press('Keep it');
  await title.fill('Old maps');
  await press('Add interest');
  await list.getByText('Old maps').waitFor();
  await title.waitFor({ state: 'detached' });
});

test('an interest shows its news and what was said of it, and can be changed there', async () => {
  const { items } = (await server.get('/interests')).body;
  const tides = items.find(({ title }: { title: string }) => title === 'Tides');
  const story = { id: 'story-1', title: 'Moon pulls harder', relatedInterests: ['Tides'], sources: [] };
  // Not recursive, so it fails if the folder is already there: no earlier step may have written
  // news.
  await mkdir(join(server.profileDir, 'news'));
  // The story and the snapshot both carry the old title. After the renaming, the snapshot is what
  // still ties that title to the id.
  await writeFile(
    join(server.profileDir, 'news', '2026-03-03.json'),
    JSON.stringify({ date: '2026-03-03', stories: [story], interestsSnapshot: [tides] }),
  );
  // Renamed since the news were written.
  await server.patch(`/interests/${tides.id}`, { title: 'Tides and moons' });
  // The file was written and the title patched behind the page's back, so it has to load again.
  await page.reload();
  await openInterests();
  await list.getByRole('button', { name: 'Moon pulls harder' }).click();
  await page.locator('article[aria-current]').getByText('Moon pulls harder').waitFor();
  await openInterests();
  await list.getByRole('button', { name: 'Tides and moons' }).click();
  await page.getByRole('region', { name: 'In the news' }).getByText('Moon pulls harder').waitFor();
  await page.getByText('You have not talked about it yet.').waitFor();
  await press('Edit');
  await page.getByRole('textbox', { name: 'Title' }).fill('Tides');
  await press('Save');
  await page.getByRole('heading', { name: 'Tides', exact: true }).waitFor();
  await press('Back to your interests');
});

test('an archived interest is out of sight, comes back at once, and is deleted only from there', async () => {
  const maps = list.getByRole('listitem').filter({ hasText: 'Old maps' });
  // Not exact, since the button's full name may be longer than this word.
  await maps.getByRole('button', { name: 'Archive' }).click();
  await maps.waitFor({ state: 'detached' });
  await press('Undo');
  await maps.getByRole('button', { name: 'Archive' }).click();
  // Counts on the two interests left by the tests before: Tides is active and Old maps archived.
  await page.getByText('1 active · 1 archived').waitFor();
  await page.getByLabel('Show archived').check();
  await maps.getByRole('button', { name: 'Delete permanently' }).click();
  // Looked for within the dialog, as "Delete" would also match the "Delete permanently" button in
  // the list.
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await page.getByText('1 active', { exact: true }).waitFor();
});

test('the user adopts some of what a model proposes', async () => {
  await press('Discover from profile');
  // The first run finds no keystones and ends with a note. Only after it are a keystone and a
  // model's reply put in place for the second run.
  await page.getByText('Synthesis note: No keystones in interest-bearing categories yet').waitFor();

  const keystones = join(server.profileDir, 'memories', 'Keystone');
  await mkdir(keystones, { recursive: true });
  const approved = [{ id: 'k1', content: 'Builds boats', category: 'identity' }];
  await writeFile(join(keystones, 'keystone_index.json'), JSON.stringify({ pending: [], approved }));
  const found = ['Boats', 'Wood'].map((title) => ({ title, description: '' }));
  provider.reply(JSON.stringify({ interests: found }));
  await press('Discover from profile');
  const candidate = (title: string) => page.getByRole('listitem').filter({ hasText: title });
  // One is dismissed and one adopted, so that both ways of deciding help to empty the panel.
  await candidate('Wood').getByRole('button', { name: 'Dismiss' }).click();
  await candidate('Boats').getByRole('button', { name: 'Adopt' }).click();
  await list.getByText('Boats').waitFor();
  // With all of them decided on, nothing is left to say.
  await page.getByText('Candidates from your profile + keystones').waitFor({ state: 'detached' });
  // The adopted interest is expected at the head of the list, marked as mined.
  expect((await server.get('/interests')).body.items[0]).toMatchObject({ title: 'Boats', source: 'mined' });
});
