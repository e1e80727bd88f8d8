/*
 * Walks through the to-do, idea, interest and news pages in a real browser and takes pictures of
 * them for a person to look at. It asserts nothing about the looks: it fails only when a step
 * throws, such as a click that finds no element. The pages are shot empty first, then data is put
 * in through the server's API and by files in its profile folder, and the same pages are shot
 * again with lists, dialogs and details open. The order matters, as every step builds on the state
 * that the earlier ones left.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'vitest';
import { startTestServer } from '../../../../desktop/server/test-server.js';
import { openInterface } from '../../../../desktop/testing/browser.js';

const server = await startTestServer();
const page = await openInterface({ shell: server.host.shell, url: server.url });
/**
 * Gathers uncaught exceptions and console errors of the page. They are printed near the start and
 * at the end, and do not fail the test.
 */
const errors: string[] = [];
page.on('pageerror', (error) => errors.push(error.message));
page.on('console', (message) => message.type() === 'error' && errors.push(message.text()));
/**
 * Opens a menu by its group, picks the page in it, and waits until a main heading is visible.
 */
const go = async (group: string, item: string) => {
  await page.getByRole('button', { name: group, exact: true }).click();
  await page.getByRole('menuitem', { name: item }).click();
  await page.getByRole('heading', { level: 1 }).waitFor();
};
const shot = async (name: string) => {
  for (const width of [900, 1440]) {
    await page.setViewportSize({ width, height: 900 });
    await page.waitForTimeout(250);
    await page.screenshot({ path: `/tmp/26-feed-screens/${name}-${width}.png` });
  }
};
test('look', async () => {
  await page.waitForTimeout(3000); await page.screenshot({ path: '/tmp/26-feed-screens/start.png' }); console.log(errors);
  page.setDefaultTimeout(8000);
  // These four must come before the first post below, or the pages would no longer be empty.
  await go('Tasks', 'To-Dos'); await shot('todos-empty');
  await go('Tasks', 'Ideas'); await shot('ideas-empty');
  await go('Feeds', 'Interests'); await shot('interests-empty');
  await go('Feeds', 'News'); await shot('news-empty');
  // The third text is long on purpose, to show how a row copes with it.
  const texts = ['Call the harbour master about the winter berth', 'Write to Ines', 'Order sailcloth for the mainsail; the old one tore in the storm of last October and the sailmaker in Bergen asks for the measures of the boom before he can start on it', 'Renew the passport'];
  // The index pairs each text with a different source. Only the third gets notes: 20 letters and
  // 78 more characters make 98, well past the eightieth at which they are said to be cut.
  for (const [i, text] of texts.entries()) await server.post('/todos', { text, source: ['manual','extracted','mined','mobile'][i], notes: i === 2 ? 'x'.repeat(20) + ' some notes that are long enough to be cut off at the eightieth character, see' : undefined });
  const done = await server.post('/todos', { text: 'Buy rope' });
  await server.post(`/todos/${done.body.todo.id}/complete`, {});
  await server.post('/ideas', { summary: 'A tide clock for the kitchen', source: 'manual' });
  await server.post('/ideas', { summary: 'A song book of the harbour', source: 'proposed', reasoning: 'You collect songs and live by the sea.', theme: 'project' });
  // `864e5` is the number of milliseconds in a day, so this idea was first voiced ten days ago.
  // Its id is kept for shelving it below.
  const built = await server.post('/ideas', { summary: 'Write a log book app', source: 'mined', originalContext: 'I always wanted to write my own log book app, with all the ports that we ever went to, and the weather of each day on the way, and maps, and pictures of all.', sourceTimestamp: new Date(Date.now() - 10*864e5).toISOString() });
  await server.post('/ideas', { summary: 'Old one', source: 'extracted' });
  await server.post(`/ideas/${built.body.idea.id}/shelve`, {});
  // Proposals are written straight to their file. One has every text filled in and the other has
  // empty or null fields, so both kinds of row are seen. Their number is what the "Review 2"
  // button is found by later.
  await writeFile(join(server.profileDir, 'idea-miner-proposals.json'), JSON.stringify([
    { id: 'prop_1', summary: 'Build a kayak', context: 'one day I will build a kayak myself', theme: 'project', confidence: 0.875, sourceMemoryId: null, sourceTimestamp: '2026-01-01T00:00:00Z', proposedAt: new Date().toISOString() },
    { id: 'prop_2', summary: 'Learn to splice', context: '', theme: null, confidence: null, sourceMemoryId: null, sourceTimestamp: null, proposedAt: new Date().toISOString() }]));
  // A single proposal in the second file, matched by "Review 1" on the other tab.
  await writeFile(join(server.profileDir, 'proposal-miner-proposals.json'), JSON.stringify([
    { id: 'prop_3', summary: 'A podcast about lighthouses', reasoning: 'You have written about three of them.', theme: 'exploration', confidence: 0.5, generatedBy: 'lumora', modelId: 'claude-haiku-4-5', proposedAt: new Date().toISOString() }]));
  for (const [title, description] of [['Tidal energy', 'Plants that run today, not plans.\nWhat they cost.'], ['Boats of wood', ''], ['Old maps', 'Of the coasts of Norway']]) await server.post('/interests', { title, description });
  // Archived right after it is made, which is why "Show archived" is ticked before the interests
  // are shot.
  const old = await server.post('/interests', { title: 'Radio', source: 'mined', minedFrom: 'profile.values' });
  await server.post(`/interests/${old.body.item.id}/archive`, {});
  // Read back after all the interests are in, so that the snapshot in the digest holds them as the
  // server returns them.
  const { body: { items } } = await server.get('/interests');
  const dir = join(server.profileDir, 'profile', 'news');
  console.log(await server.get('/news/digests'), server.profileDir);
  // The same digests go into both folders. `recursive` creates missing parents and accepts a
  // folder that exists.
  for (const d of [dir, join(server.profileDir, 'news')]) {
  await mkdir(d, { recursive: true });
  // `n` counts from 1, hence `n-1` for the title. `slice(0, n)` gives the first story one related
  // interest and the others both. Only the first story has a deep read, as spreading `false` adds
  // nothing. The second source lacks a title and has a word for its day, which tries out what is
  // shown in their place.
  const story = (n: number) => ({ id: `story-${n}`, title: ['The first plant off Brittany pays for itself', 'Two boatyards reopen in Bergen', 'A map of 1607 turns up in an attic'][n-1], whyItMatters: 'You follow what such plants cost; this is the first with figures of five whole years, and they are better than was hoped.', relatedInterests: ['Tidal energy', 'Old maps'].slice(0, n), sources: [
    { title: 'Tidal turbines turn a profit', url: 'https://www.example.org/tides?id=1', publishedAt: '2026-12-30' , ...(n===1 && {deepRead: { summary: 'Five years of figures.\n\nThe plant has paid back.', connection: 'You asked for costs.', fetchedAt: '2026-12-31T08:00:00Z' }})},
    { title: '', url: 'http://old.example.com/very/long/address/of/a/page', publishedAt: 'yesterday' }] });
  // The counts agree with each other: 31 articles less 9 duplicates leave 22 fresh ones.
  await writeFile(join(d, '2026-12-31.json'), JSON.stringify({ version: 1, date: '2026-12-31', ranAt: new Date().toISOString(), model: 'claude-haiku-4-5', directive: 'Prefer long-form technical writing over breaking news. Skip all sports.', interestsSnapshot: items, stories: [1,2,3].map(story), lumoraOverview: { overview: 'A calm day.\\n\\n- **Tides** pay\\n- Maps turn up', callouts: [{ storyTitle: 'Two boatyards reopen', note: 'One of them is where your boat was built.' }] }, rawArticlesCount: 31, freshArticlesCount: 22, skippedDuplicates: 9 }));
  // The barest digest: no stories, model, directive or overview, and all counts at zero.
  await writeFile(join(d, '2026-12-29.json'), JSON.stringify({ version: 1, date: '2026-12-29', ranAt: '2026-12-29T06:00:00Z', model: null, directive: '', interestsSnapshot: [], stories: [], lumoraOverview: null, rawArticlesCount: 0, freshArticlesCount: 0, skippedDuplicates: 0 }));
  }
  await go('Tasks', 'To-Dos'); await shot('todos');
  await page.getByText('Write to Ines').hover();
  // `force` skips Playwright's checks that the box is visible and not covered. The hover before it
  // brings the pointer onto a row first.
  await page.getByLabel('All', {exact:true}).first().check({force:true});
  await page.getByText('Extracted').click(); await page.getByText('Open', {exact:true}).last().click();
  await page.getByText('Write to Ines').click(); await shot('todos-sweep');
  await go('Tasks', 'Ideas'); await shot('ideas');
  await page.getByRole('button', { name: /Review 2/ }).click(); await shot('ideas-review');
  await page.getByRole('tab', { name: /Seed/ }).click(); await page.getByRole('button', { name: /Review 1/ }).click(); await shot('ideas-seed');
  await go('Feeds', 'Interests'); await page.getByLabel('Show archived').check(); await page.getByRole('button', { name: 'Add', exact: true }).click(); await shot('interests');
  await page.getByRole('button', { name: /Discover/ }).click(); await page.getByText('Candidates from').waitFor(); await shot('interests-mined');
  await go('Feeds', 'News'); await shot('news');
  // Escape closes the dialog, which would otherwise lie over the list that is clicked next.
  await page.getByRole('button', { name: 'Directive' }).click(); await shot('news-settings'); await page.keyboard.press('Escape');
  // A click needs exactly one match. Names match by part, so "Show deeper" also finds a label that
  // goes on with the article's title, and only one source has a stored read.
  await page.getByRole('button', { name: /Thu, Dec 31/ }).click(); await page.getByRole('button', { name: 'Show deeper' }).click(); await shot('news-digest');
  console.log(errors);
});
