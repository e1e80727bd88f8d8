/*
 * Times the notebook screen in a real browser while one folder holds up to 30000 pages. Generated
 * pages are rewritten on disk in the test server's profile directory, then Playwright opens the
 * screen and hands its API requests to that server. The single test runs its steps in a fixed
 * order, because each starts from the state the last one left: an open folder, a focused tree, an
 * open page. Timings and long tasks are printed and not held against a limit; a wait that runs out
 * is what makes the test fail.
 */
import type { Page, Route } from 'playwright-core';
import { beforeEach, expect, test } from 'vitest';
import { startTestServer } from '../../../../desktop/server/test-server.js';
import { openPage } from '../../../../desktop/testing/browser.js';
import { servePage } from '../../../../desktop/testing/serve-page.js';
import type { NotebookTree } from '../../../shared/notebook.js';

const address = await servePage('src/frontend/src/app/testing/view-page.tsx');
const server = await startTestServer();

import { readFileSync, writeFileSync } from 'node:fs';
import { generateNotebook } from '../../../../desktop/testing/bench/generate-notebook.js';

// Has to come first: the block below reads and rewrites the pages.json that stands in this profile
// directory.
generateNotebook(server.profileDir);
// Moves pages into a single section by their position in the file. Entries 0 to 29999 get the same
// breadcrumb, and entries from 30000 on keep their own, so other folders can still stand beside
// the large one.
{
  const f = server.profileDir + '/notebooks/pages.json';
  const pages = JSON.parse(readFileSync(f, 'utf8'));
  // one folder with 30000 pages
  for (const [i, p] of pages.entries())
    if (i < 30000) p.breadcrumb = { identity: 'x', domain: 'Notebook 0', subdomain: 'Section 0' };
  writeFileSync(f, JSON.stringify(pages));
}
const { id: profileId } = (await server.get('/active-profile')).body;
const IMAGE =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

let page: Page;
const button = (name: string) => page.getByRole('button', { name, exact: true });
const row = (name: string) => page.getByRole('treeitem', { name, exact: true });
const text = () => page.getByRole('textbox', { name: 'Page', exact: true });
const title = () => page.getByLabel('Page title');

const createPage = async (place: object, title: string, content = '') =>
  (await server.post('/notebook/pages', { profileId, ...place, title, content })).body.id as string;
const read = async (id: string) => (await server.get(`/notebook/pages/${id}?profileId=${profileId}`)).body;
const readTree = async (): Promise<NotebookTree> =>
  (await server.get(`/notebook/tree?profileId=${profileId}`)).body;
const raise = (name: string, detail: object) =>
  page.evaluate(
    ([name, detail]) => void window.dispatchEvent(new CustomEvent(name as string, { detail })),
    [`kestrelbay:${name}`, detail],
  );

/**
 * Opens a fresh browser page, with listeners and route in place before the first navigation, so
 * that the first load is logged and answered too. The route stays in force through the later
 * reload.
 */
async function openNotebook(): Promise<void> {
  page = await openPage();
  page.setDefaultTimeout(6000);
  page.on('console', (m) => console.log('C', m.text().slice(0, 600)));
  page.on('pageerror', (e) => console.log('E', e.stack?.slice(0, 900))); // DEBUG
  await page.route('**/api/**', async (route) => {
    const request = route.request();
    // Only path and query are passed on, since the host in the URL is that of the served page and
    // not of the test server.
    const { pathname, search } = new URL(request.url());
    const answer = await server.request(pathname + search, {
      method: request.method(),
      headers: { 'content-type': request.headers()['content-type'] ?? '' },
      body: request.postData() ?? undefined,
    });
    await route.fulfill({
      status: answer.status,
      contentType: answer.headers.get('content-type') ?? '',
      body: Buffer.from(await answer.arrayBuffer()),
    });
  });
  await page.goto(`${address}?view=notebook`);
}

test('large', async () => {
  // Asks for the tree once outside the browser, so that the server's first answer to it falls
  // outside the measured reload.
  await readTree();
  await openNotebook();
  await page.setViewportSize({ width: 900, height: 700 });
  let t = Date.now();
  // The clock starts after the screen was already opened once; the figure covers a reload up to
  // the moment the first folder's row is visible.
  await page.reload();
  await row('Notebook 0').waitFor();
  console.log('T tree', Date.now() - t);
  // Takes functions and not promises, so that nothing starts before the clock is set. The figure
  // spans the action and the wait for its visible result. It shares `t` with the reload above, so
  // calls must be awaited one after another.
  const timeIt = async (label: string, act: () => Promise<unknown>, done: () => Promise<unknown>) => {
    t = Date.now();
    await act();
    await done();
    console.log('T', label, Date.now() - t);
  };
  await timeIt(
    'open folder',
    () => row('Notebook 0').click(),
    () => row('Section 0').waitFor(),
  );
  // Many rows match the pattern, and waiting on a locator with several matches would throw, hence
  // the first one.
  await timeIt(
    'open 30000',
    () => row('Section 0').click(),
    () =>
      page
        .getByRole('treeitem', { name: /Minutes/ })
        .first()
        .waitFor(),
  );
  // This pause lies outside timeIt and so counts in no figure. The focus is needed next, as key
  // presses go to whatever element has it.
  await page.waitForTimeout(1500);
  await page.getByRole('tree').focus();
  await timeIt(
    'End',
    () => page.keyboard.press('End'),
    () => row('Notebook 39').waitFor(),
  );
  await timeIt(
    'Home',
    () => page.keyboard.press('Home'),
    () => row('Notebook 0').waitFor(),
  );
  await timeIt(
    'open page',
    () =>
      page
        .getByRole('treeitem', { name: /Minutes/ })
        .nth(2)
        .click(),
    () => text().waitFor(),
  );
  // Collects the length in whole milliseconds of tasks that the browser reports as long, which
  // means over 50 ms. It starts only here, so opening the folder and the page is not among them.
  // The list lives on the window and would be lost with a reload.
  await page.evaluate(
    `(() => { window.long = []; new PerformanceObserver((l) => l.getEntries().forEach((e) => window.long.push(Math.round(e.duration)))).observe({ type: 'longtask' }); })()`,
  );
  await text().click();
  // 42 characters at 20 ms each make about 840 ms of typing, spread out so that a slow reaction to
  // a single key shows up as a long task.
  await page.keyboard.type('Hello there, this is a text of some length', { delay: 20 });
  await page.getByText('Saved', { exact: true }).waitFor();
  // splice(0) empties the list as it reads it, so each of the three printed lists holds only what
  // came since the one before.
  console.log('T long typing', await page.evaluate('JSON.stringify(window.long.splice(0))'));
  await title().fill('New title');
  // Waits until the tree shows the new title, so that the work of updating its row is in the list
  // printed next.
  await row('New title').waitFor();
  console.log('T long title', await page.evaluate('JSON.stringify(window.long.splice(0))'));
  await page.getByRole('tree').focus();
  await page.keyboard.press('End');
  await page.waitForTimeout(500);
  // Covers the focus on the tree, the End key and the half second after it.
  console.log('T long click', await page.evaluate('JSON.stringify(window.long.splice(0))'));
  await page.screenshot({ path: '/tmp/21-notebook-screen/large.png' });
});
