/*
 * Drives two pages of one browser against a test server and a fake model provider, to check that
 * errands outlive the screen or window that started them. The tests share these pages, the server
 * and the provider, and have to run in order: the second finds both pages on the screen where the
 * first left them, and the last closes one for good.
 */
import type { Page, Route } from 'playwright-core';
import { afterAll, expect, test, vi } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';
import { startFakeProvider } from '#desktop/testing/fake-provider.js';

/**
 * About eleven and a half days, so within a test such a reply does not come and the errand ends
 * only by being stopped.
 */
const FOR_EVER_MS = 1e9;

const provider = await startFakeProvider();
afterAll(provider.stop);
// Done before the server starts, so that it has the fake provider's addresses from the beginning.
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
const server = await startTestServer({ settings: { openaiApiKey: 'a' } });
for (const content of ['Loves the open sea', 'Repairs old boats', 'Teaches children to sail']) {
  const { added } = (await server.post('/keystone2/propose', { content })).body;
  await server.post('/keystone2/approve', { id: added.id });
}
const first = await openInterface({ shell: server.host.shell, url: server.url });
const second = await first.context().newPage();
await second.goto(first.url());

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
async function open(page: Page, menu: string, screen: string): Promise<void> {
  await page.bringToFront();
  const item = page.getByRole('menuitem', { name: screen });
  // A window that comes to the front late closes the menu again.
  await vi.waitFor(async () => {
    // Each try looks afresh, so the button is pressed only while the item is hidden; a click that
    // fails throws and leads to the next try.
    if (!(await item.isVisible())) await press(page, menu);
    await item.click({ timeout: 5000 });
  });
}

test('a drawing goes on without its screen, and is seen and stopped from any window', async () => {
  provider.reply('', { delayMs: FOR_EVER_MS });
  await open(first, 'Context', 'Ikigai');
  await press(first, 'Draw my ikigai');
  await first.getByRole('button', { name: 'Stop' }).waitFor();
  await press(first, 'Home');
  await open(second, 'Context', 'Ikigai');
  await press(second, 'Stop');
  await second.getByRole('button', { name: 'Draw my ikigai' }).waitFor();
  await open(first, 'Context', 'Ikigai');
  await first.getByRole('button', { name: 'Draw my ikigai' }).waitFor();
  // One entry means that neither window has sent a second request, and `true` that the stop got
  // through to the provider.
  await expect.poll(() => provider.requests.map(({ cancelled }) => cancelled)).toEqual([true]);
  await expect.poll(() => first.getByRole('alert').count()).toBe(0);
});

test('what came of it is there on return, and a failure is told wherever the user is', async () => {
  const love = [{ text: 'The open sea', evidence: ['K1'] }];
  const center = { statement: 'You bring people to the sea.', evidence: [] };
  // The reply waits until `draw` is called, which puts the end of the work surely after the step
  // to Home.
  const draw = provider.hold(JSON.stringify({ love, center }));
  await press(first, 'Draw my ikigai');
  await press(first, 'Home');
  draw();
  await second.getByText('“You bring people to the sea.”').waitFor();
  await open(first, 'Context', 'Ikigai');
  await first.getByText('“You bring people to the sea.”').waitFor();

  // On the drawing's screen, this page could take the failure first and mark it as seen, and the
  // other would have nothing to tell on return.
  await second.bringToFront();
  await press(second, 'Home');
  await first.bringToFront();
  const fail = provider.hold({ status: 401 });
  await press(first, 'Regenerate');
  await press(first, 'Home');
  fail();
  await first.getByText(/Invalid API key/).waitFor();
  await open(first, 'Context', 'Ikigai');
  // Looked up anew at each use, so the same locator serves below to see the message go.
  const told = first.getByRole('main').getByText(/Invalid API key/);
  await told.waitFor();

  // Until somebody tries again.
  provider.reply('', { delayMs: FOR_EVER_MS });
  await open(second, 'Context', 'Ikigai');
  await press(second, 'Regenerate');
  await told.waitFor({ state: 'detached' });
  // Leaves no errand under way for the tests that follow.
  await press(second, 'Stop');
});

test('what ends just as its tab is left is told on return', async () => {
  await open(first, 'Content', 'Tweets');
  const openTab = (name: string) => first.getByRole('tab', { name }).click();
  await openTab('Tone profile');
  const held: Route[] = [];
  let isHeld = true;
  // Holds back the answers that are loaded again before an end is shown. The tab can so be left in
  // between, when the end is known but not yet told.
  await first.route('**/api/tweet-drafts**', (route) =>
    isHeld && route.request().method() === 'GET' ? void held.push(route) : route.continue(),
  );
  await press(first, 'Generate tone profile');
  await vi.waitUntil(() => held.length > 0);
  await openTab('Pending');
  await first.getByText('Tell how you write first.').waitFor();
  isHeld = false;
  for (const route of held) {
    const response = await route.fetch();
    // The page may have given the request up.
    await route.fulfill({ response }).catch(() => {});
  }
  // With the answer to a later request, the page has taken in all of them.
  await first.evaluate(() => fetch('/api/tweet-drafts'));
  await openTab('Tone profile');
  await first
    .getByText(/Need at least 20 original tweets/)
    .first()
    .waitFor();
});

test('what changes without a window shows in all of them', async () => {
  // Both show the screen before the change, so the new title has to reach them without being
  // opened again.
  for (const page of [first, second]) await open(page, 'Feeds', 'Interests');
  await server.post('/interests', { title: 'Tides' });
  for (const page of [first, second]) await page.getByText('Tides', { exact: true }).waitFor();
});

test('the text for a node finds its place, though the window that has asked for it is gone', async () => {
  const { id: projectId, primaryGraphId: graphId } = (
    await server.post('/projects/create', { projectName: 'Harbour' })
  ).body;
  const position = { x: 0, y: 0 };
  const nodes = [{ id: 'memo', type: 'memo', position, data: {} }];
  const graph = { nodes, edges: [], viewport: { x: 300, y: 200, zoom: 1 } };
  await server.post('/persist-graph', { graphId, graph });
  const openGraph = (page: Page) =>
    page.evaluate(
      (detail) => window.dispatchEvent(new CustomEvent('kestrelbay:open-project-graph', { detail })),
      { projectId, graphId },
    );

  // With one window left, no other can take the text in while that one reloads.
  await second.close();
  await openGraph(first);
  const write = provider.hold('- The tide turns');
  await press(first, 'Generate Memo');
  await first.getByRole('button', { name: 'Stop' }).waitFor();
  // The reply is still held here, so the page that takes the text is not the one that asked for
  // it.
  await first.reload();
  await first.getByRole('heading', { name: 'Recent Projects' }).waitFor();
  await openGraph(first);
  write();
  // An exact match fails on "- The tide turns", so the dash must have become a list item and not
  // stayed as text.
  await first.getByText('The tide turns', { exact: true }).waitFor();
});
