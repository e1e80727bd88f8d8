/*
 * Drives the news screen in a browser against a test server whose profile folder holds two
 * digests. Server and page are shared, and each test goes on from the screen that the one before
 * left: the first ends on the latest digest, which the third needs, and notices and dialogs are
 * closed so that they don't get in the way. Failures are made by intercepting single requests; the
 * rest reaches the real server.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';
import { ARTICLE_KEY_MISSING } from '#shared/news/news.js';

const server = await startTestServer();
const folder = join(server.profileDir, 'news');
await mkdir(folder);
const source = (title: string, url: string, more: object = {}) => ({ title, url, publishedAt: '', ...more });
/**
 * One story with two sources covers both cases of an article: the first already has a `deepRead`,
 * the second has none and a plain `http` address.
 */
const digest = {
  version: 1,
  date: '2026-03-03',
  ranAt: '2026-03-03T07:00:00.000Z',
  model: null,
  directive: '',
  interestsSnapshot: [],
  stories: [
    {
      id: 'story-1',
      title: 'Tides pay',
      whyItMatters: '',
      relatedInterests: [],
      sources: [
        source('Read before', 'https://example.org/a', {
          deepRead: { summary: 'Five years of figures.', connection: '', fetchedAt: '' },
        }),
        source('Not read yet', 'http://example.org/b'),
      ],
    },
  ],
  lumoraOverview: { overview: 'Calm.\\n\\n- One thing', callouts: [] },
  rawArticlesCount: 3,
  freshArticlesCount: 3,
  skippedDuplicates: 0,
};
/**
 * Holds nothing but stories, not even a date. It must still be listed under Sunday, March 1, which
 * only its file name tells, and open without its other fields.
 */
const earlier = { stories: [{ id: 'story-1', title: 'Locks close', sources: [] }] };
await writeFile(join(folder, '2026-03-03.json'), JSON.stringify(digest));
await writeFile(join(folder, '2026-03-01.json'), JSON.stringify(earlier));

const page = await openInterface({ shell: server.host.shell, url: server.url });
await page.getByRole('button', { name: 'Feeds', exact: true }).click();
await page.getByRole('menuitem', { name: 'News' }).click();
/**
 * Playwright otherwise also accepts a part of a name, in any case, and could find several buttons.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

test('the latest digest stands beside the list, which leads to the others', async () => {
  await page.getByRole('heading', { name: 'Tides pay' }).waitFor();
  await page.getByRole('complementary').getByRole('listitem').getByText('One thing').waitFor();

  // Set before the day is opened, so that its first request fails. The list has another path and
  // still loads.
  await page.route('**/api/news/digests/2026-03-01', (route) => route.fulfill({ status: 500, json: {} }));
  await page.getByText('2 digests').waitFor();
  await page.getByRole('button', { name: /^Sun, Mar 1/ }).click();
  await page.getByText('Your news could not be loaded').waitFor();
  // Must come before "Try again", or the retry would get the same failure.
  await page.unrouteAll();
  await press('Try again');
  await page.getByRole('heading', { name: 'Locks close' }).waitFor();
  await press('Back to digest list');
  await page.getByRole('heading', { name: 'Tides pay' }).waitFor();
});

test('a scan without interests says what is missing', async () => {
  // No interests were stored in this profile, so the real server refuses the scan; nothing is
  // intercepted here.
  await press('Scan now');
  await page.getByText('No active interests yet.').waitFor();
  await press('Dismiss');
});

test('what was read of an article opens at once, and a failure says what to do', async () => {
  await press('Show deeper: Read before');
  await page.getByText('Five years of figures.').waitFor();
  // The desktop would not open this address: in place of a dead link it can be copied.
  await expect.poll(() => page.getByRole('link').allTextContents()).toEqual(['Tides pay', 'Read before']);
  await page.getByRole('button', { name: 'Copy address' }).waitFor();

  // The reply itself succeeds and the failure is in its body, unlike the status 500 used
  // elsewhere. The route stays in place until the next test removes all routes.
  await page.route('**/api/news/deep-read', (route) =>
    route.fulfill({ json: { success: false, reason: 'extract-failed', note: ARTICLE_KEY_MISSING } }),
  );
  await press('Go deeper: Not read yet');
  await page.getByText(`Deep-read failed: ${ARTICLE_KEY_MISSING}`).waitFor();
  await page.getByRole('button', { name: 'Add a search key' }).waitFor();
});

test('settings that are not known yet are never saved over', async () => {
  // Stored before the requests are blocked, so there are real values that a form with mere
  // defaults could overwrite.
  await server.put('/news/schedule', { enabled: true, hour: 12, minute: 10 });
  await server.put('/news/directive', { directive: 'No sports' });
  await page.route('**/api/news/{directive,schedule}', (route) => route.fulfill({ status: 500, json: {} }));
  await press('Directive');
  const daily = page.getByRole('switch', { name: 'Enable daily scan' });
  const directive = page.getByRole('textbox', { name: 'Directive' });
  // One message for each of the two requests; waiting for both makes sure that the check below
  // does not run while they are still loading.
  await expect.poll(() => page.getByText('The request failed (500)').count()).toBe(2);
  expect([await daily.isEnabled(), await directive.isEditable()]).toEqual([false, false]);
  await page.keyboard.press('Escape');

  await page.unrouteAll();
  await press('Directive');
  await expect.poll(() => directive.inputValue()).toBe('No sports');
  const half = page.getByRole('combobox', { name: 'AM or PM' });
  await half.click();
  await page.getByRole('option', { name: 'AM' }).click();
  // 12:10 with PM is noon. Changing only the half of the day to AM gives ten past midnight, which
  // is hour 0 and not 12. Polled, as the choice is saved without a further button.
  await expect
    .poll(async () => (await server.get('/news/schedule')).body)
    .toMatchObject({ hour: 0, minute: 10 });
  await page.getByText('Next scan:').waitFor();
  await page.getByRole('contentinfo').getByRole('button', { name: 'Close' }).click();
  // An open dialog would keep the next test from pressing "Scan now".
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
});

test('a scan without articles leads to the keys of the search services', async () => {
  const noArticles = { success: false, reason: 'no-articles', note: '' };
  await page.route('**/api/news/scan', (route) => route.fulfill({ json: noArticles }));
  await press('Scan now');
  const addKey = page.getByRole('button', { name: 'Add a search key' });
  // Every `div` around the notice matches too. They come in document order, so the last is the
  // innermost that holds both text and button. The search is narrowed like this because a failed
  // deep read offers a button of the same name.
  const notice = page.locator('div', { hasText: "Scan didn't produce a digest", has: addKey }).last();
  await notice.getByRole('button', { name: 'Add a search key' }).click();
  await page.getByRole('heading', { name: 'Tavily' }).waitFor();
  const services = page.getByRole('button', { name: 'Optional Services' });
  // Finding the heading does not show that the page was scrolled to it, as it may be far below.
  // The box is measured from the top of the window, and polling allows for the scrolling to
  // finish.
  await expect.poll(async () => (await services.boundingBox())!.y).toBeLessThan(900);
});
