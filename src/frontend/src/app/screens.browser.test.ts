/*
 * Opens screens through the menus of one shared page and checks layout, stale data and keyboard
 * focus. The server is filled before the page opens, with one long address as the text of several
 * kinds of entries. Window size, font size and loaded answers carry over from test to test, so the
 * one that enlarges the text comes last.
 */
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';

/**
 * 20 characters and ten times 16 make 180, without a space at which a line could wrap.
 */
const ADDRESS = `https://example.org/${'withoutanyspace/'.repeat(10)}`;

const server = await startTestServer();
await server.post('/todos', { text: ADDRESS });
await server.post('/ideas', { summary: ADDRESS });
await server.post('/interests', { title: ADDRESS, description: ADDRESS });
await server.post('/bio', { preset: 'byline', perspective: 'third', title: ADDRESS });

const page = await openInterface({ shell: server.host.shell, url: server.url });
await page.setViewportSize({ width: 900, height: 700 });
const openScreen = async (menu: string, name: string) => {
  await page.getByRole('button', { name: menu, exact: true }).click();
  await page.getByRole('menuitem', { name, exact: true }).click();
  await page.getByRole('heading', { level: 1 }).waitFor();
};

test.each([
  ['Tasks', 'To-Dos'],
  ['Tasks', 'Ideas'],
  ['Feeds', 'Interests'],
  ['Content', 'Bio'],
])('%s → %s: a pasted address stays in its column', async (menu, name) => {
  await openScreen(menu, name);
  const texts = page.getByRole('main').getByText(ADDRESS);
  // Without an entry on the screen the check below would pass on an empty list.
  await texts.first().waitFor();
  const findEnds = () =>
    texts.evaluateAll((elements) =>
      elements.map((element) => {
        // Measures the words themselves, because text that overflows can stick out of an element
        // whose own box still fits.
        const words = document.createRange();
        words.selectNodeContents(element);
        const column = element.closest('li, [role=row]') ?? element.parentElement!;
        // One pixel is allowed for rounding: in a column that ends at 600, words may end at 600.6
        // but not at 602.
        return words.getBoundingClientRect().right <= column.getBoundingClientRect().right + 1;
      }),
    );
  expect(await findEnds()).not.toContain(false);
});

test('a screen that cannot be brought up to date says so, and no longer than that is true', async () => {
  await openScreen('Content', 'Bio');
  await page.getByRole('button', { name: ADDRESS, exact: true }).waitFor();
  await openScreen('Tasks', 'To-Dos');
  // The list has been loaded once by now, so the screen has old entries to show when bringing them
  // up to date fails.
  await page.route('**/api/bio/list', (route) => route.fulfill({ status: 500, json: {} }));
  await openScreen('Content', 'Bio');
  const notice = page.getByText('This may be out of date.');
  await notice.waitFor();
  await openScreen('Tasks', 'To-Dos');
  await page.unrouteAll();
  let deliver = () => {};
  // Holds the next answer back until deliver is called. The notice is thus looked for while the
  // new request is still open, when a failure of the previous one must no longer show.
  const isHeldBack = new Promise<void>((resolve) => {
    deliver = resolve;
  });
  await page.route('**/api/bio/list', async (route) => {
    await isHeldBack;
    await route.continue();
  });
  await openScreen('Content', 'Bio');
  await page.getByRole('button', { name: ADDRESS, exact: true }).waitFor();
  expect(await notice.count()).toBe(0);
  deliver();
});

test('whoever opens a screen by keyboard goes on there', async () => {
  const menu = page.getByRole('button', { name: 'Tasks', exact: true });
  // The second time, the screen is there at once.
  for (const screen of ['To-Dos', 'Ideas', 'To-Dos']) {
    await menu.press('Enter');
    await page.getByRole('menuitem', { name: screen }).press('Enter');
    // Focus is checked only after the menu has gone, since a closing menu may still move it.
    await page.getByRole('menu').waitFor({ state: 'detached' });
    await expect.poll(() => page.locator('main input:focus').getAttribute('aria-label')).toMatch(/^New /);
  }
});

test('large text in a small window leaves room for what a screen is about', async () => {
  await page.setViewportSize({ width: 720, height: 450 });
  await page.evaluate(() => {
    // One and a half times the usual 16 pixels, so whatever is sized in rem grows with it. It
    // lasts because openScreen does not reload the page.
    document.documentElement.style.fontSize = '24px';
  });
  const heightOf = async (part: Locator) => {
    await part.scrollIntoViewIfNeeded();
    return (await part.boundingBox())!.height;
  };
  await openScreen('Context', 'Timeline');
  expect(await heightOf(page.getByRole('group', { name: 'Life events' }))).toBeGreaterThan(200);
  await openScreen('Content', 'Writing');
  await page.getByRole('button', { name: 'New blog post' }).click();
  const draft = page.getByRole('textbox', { name: 'Draft' });
  await draft.waitFor();
  // Measures the parent of the text field, the room the draft is given, rather than the field
  // itself.
  expect(await heightOf(draft.locator('..'))).toBeGreaterThan(100);
});
